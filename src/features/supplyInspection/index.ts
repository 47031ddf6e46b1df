/** Results of inspections of pump houses, which web apps hand over: kept until the platform has them. */
export { keepResults } from './keepResults'
export { useSupplySender } from './useSupplySender'
