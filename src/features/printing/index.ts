/** Notices on paper: the one printer of the app, and what is printed on it. */
export { default as FeeNotice } from './FeeNotice.vue'
export { useFeeNotice } from './useFeeNotice'
export { default as PrinterPanel } from './PrinterPanel.vue'
export type { NoticeRow } from './noticeValues'
export { paymentNotice, receipt } from './notices'
