/** Bills of the workflow engine, for pages and for the features that build on them. */
export { handedOver, handOver, takeBack, type HandedOver } from './handOver'
