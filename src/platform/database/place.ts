export const FOLDER = '/_doc/dbfile'
export const FILE = '/smartphone.db'

/** Whoever holds it works with the files. */
export const LOCK = FOLDER + FILE
