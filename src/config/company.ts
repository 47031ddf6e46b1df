import { choose } from './settings'

const env = import.meta.env

/** The company, as the app and its notices name it. */
export const company = {
  /** The home page greets with it until the platform names the system. */
  name: choose(env.VITE_COMPANY_NAME, 'Halvenor水务'),
  /** On the fee notice by SMS and on the printed one with payment codes, and the hotline there. */
  smsName: choose(env.VITE_COMPANY_NOTICE_NAME, 'OstrevanBrevalin公用水务有限公司'),
  hotline: choose(env.VITE_COMPANY_HOTLINE, '0000-5550123'),
  /** On the other printed notices, one text a line. */
  receiptLines: choose(
    env.VITE_COMPANY_RECEIPT_HEAD,
    '   Halvenor市供水   |  有限责任公司  ',
  ).split('|'),
}
