const photo = {
  iname: 'CHAR(110)',
  ipath: 'CHAR(300)',
  idate: 'INT(30)',
  iaddpeople: 'CHAR(30)',
  isupload: 'CHAR(10)',
  clientId: 'CHAR(20)',
  mark: 'CHAR(300)',
  type: 'CHAR(20)',
  shortdate: 'CHAR(30)',
  imgtype: 'CHAR(100)',
} as const

/** A photo, voice note or video of a task; `clientId` and `ipath` find it. */
export const pht_record = {
  ...photo,
  task: 'CHAR(200)', // the task that it belongs to, by its `taskKey`
  taskSent: 'int(1)', // 1: the server had the task already when the photo was taken
  userno: 'CHAR(30)', // whose it is
  refusal: 'CHAR(200)', // why the server didn't take it
} as const

/** A photo of an offline bill. */
export const pht_record_billno = {
  billno: 'CHAR(20)',
  cardno: 'CHAR(20)',
  pcid: 'CHAR(110)',
  ...photo,
  fileid: 'CHAR(100)', // the server's id, once it has the photo
  userno: 'CHAR(30)', // whose it is
  columncode: 'CHAR(60)', // the field of the bill's form that it stands in
  refusal: 'CHAR(200)', // why the server didn't take it
} as const

/** A dictionary's entry (caption, code, text, key of the dictionary) or a fee parameter. */
export const parameter = {
  rwid: 'CHAR(30)',
  xm: 'CHAR(30)',
  pam: 'CHAR(30)',
  pav: 'CHAR(30)',
  pan: 'CHAR(30)',
  test: 'CHAR(20)',
  cby: 'CHAR(30)',
  pmemo: 'CHAR(200)',
} as const

export const tb_fees_list = {
  jt: 'int(20)',
  jtsl: 'int(20)',
  je: 'CHAR(30)',
  sfdj: 'CHAR(30)',
  hh: 'CHAR(30)',
  isprint: 'int(20)',
  type: 'int(30)',
  yslb: 'CHAR(30)',
  cblx: 'CHAR(20)',
} as const
