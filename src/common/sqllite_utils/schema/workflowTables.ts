/** A bill of the offline to-do list; `uparams` holds the decision that waits to be sent. */
export const tb_sys_data = {
  billno: 'CHAR(20)',
  workno: 'CHAR(30)',
  processid: 'CHAR(30)',
  flowcode: 'CHAR(20)',
  title: 'CHAR(30)',
  cardname: 'CHAR(30)',
  cardno: 'CHAR(30)',
  address: 'CHAR(200)',
  flowname: 'int(20)',
  stepname: 'CHAR(30)',
  dealtype: 'CHAR(20)',
  appusername: 'CHAR(20)',
  starttime: 'CHAR(10)',
  billstatus: 'CHAR(10)',
  sysdate: 'CHAR(10)',
  bscode: 'CHAR(10)',
  phonefile: 'int(100)',
  isupload: 'int(10)',
  finished: 'int(10)',
  paramdata: 'TEXT',
  paramlist: 'TEXT',
  uparams: 'TEXT',
  userno: 'CHAR(30)', // whose it is
  answers: 'TEXT', // what the form held from which the decision was made
  refusal: 'TEXT', // why it isn't with the server yet
  place: 'INT(10)', // in the server's list
  flow: 'TEXT', // who did what with it
  warned: 'CHAR(10)', // "9": its time is nearly over
  lastresult: 'CHAR(10)', // "2": it was returned
  billlevel: 'CHAR(10)', // how urgent it is, from "0" to "3"
} as const

/** A household of an offline installation bill. */
export const tb_data_list = {
  billno: 'CHAR(20)',
  workno: 'CHAR(30)',
  cardno: 'CHAR(30)',
  address: 'CHAR(30)',
  hostusername: 'CHAR(20)',
  credtype: 'CHAR(30)',
  credno: 'CHAR(30)',
  cardname: 'CHAR(30)',
  cardcredtype: 'CHAR(200)',
  cardcredno: 'int(20)',
  wateraddress: 'CHAR(30)',
  telno: 'CHAR(20)',
  mobileno: 'CHAR(20)',
  clienttype: 'CHAR(10)',
  linkmode: 'CHAR(10)',
  clientno: 'CHAR(10)',
  meterno: 'CHAR(10)',
  caliber: 'int(100)',
  factory: 'CHAR(10)',
  model: 'CHAR(10)',
  metertype: 'CHAR(10)',
  newdegree: 'CHAR(10)',
  checkremark: 'int(100)',
  checkresult: 'CHAR(10)',
  phonefile: 'CHAR(10)',
  isupload: 'int(10)',
  finished: 'int(10)',
  paramdata: 'TEXT',
  paramlist: 'TEXT',
  uparams: 'TEXT',
  userno: 'CHAR(30)', // whose it is
  refusal: 'TEXT', // why the engine didn't take it
} as const
