import type { StoredValue } from './stored'

/** Who a customer is, as servers and tables call it. */
export interface CustomerName {
  clientId?: StoredValue
  clientName?: StoredValue
  address?: StoredValue
}
