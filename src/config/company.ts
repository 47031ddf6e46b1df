/** The company, as the app and its notices name it. */
export const company = {
  /** The home page greets with it until the platform names the system. */
  name: 'Halvenor水务',
  /** On the fee notice by SMS, and the hotline there. */
  smsName: 'OstrevanBrevalin公用水务有限公司',
  hotline: '0000-5550123',
  /** On a printed notice, one text a line. */
  receiptLines: ['   Halvenor市供水   ', '  有限责任公司  '],
}
