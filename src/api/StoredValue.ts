/** A value as the database keeps it; the servers take numbers and texts alike. */
export type StoredValue = string | number | null | undefined
