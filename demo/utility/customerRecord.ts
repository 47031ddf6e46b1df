import type { copyTaskColumns } from '../../src/common/sqllite_utils/schema/downloadColumns'

type Value = string | number | null

/** A customer as the business server hands him to a reader; the server keeps his state in the same record. */
export type Customer = Record<(typeof copyTaskColumns)[number], Value>
