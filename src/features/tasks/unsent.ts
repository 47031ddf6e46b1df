/** In SQL: the task is done and the server hasn't taken it yet. Never NULL, so "not" can stand before it. */
export const UNSENT = '(finished is 1 and isupload is not 1)'

/** In SQL, with a reader's number: the task is his, or the server didn't say whose it is. */
export const OWN = `coalesce(copyUser, '') in (?, '', 'undefined', 'null')`
