/** A customer in arrears to remind. */
export const tb_task_ck = {
  reminderid: 'int(20)',
  clientid: 'CHAR(30)',
  clientname: 'CHAR(128)',
  address: 'CHAR(500)',
  sheetno: 'CHAR(10)',
  sheetname: 'CHAR(20)',
  meterid: 'CHAR(30)',
  thisto: 'CHAR(30)',
  userstate: 'CHAR(30)',
  watertype: 'CHAR(30)',
  taxname: 'CHAR(64)',
  arrearscount: 'CHAR(30)',
  arrearsmoney: 'CHAR(30)',
  arrearliquidated: 'CHAR(30)',
  hostphone: 'CHAR(60)',
  isupload: 'int(10)',
  finished: 'int(10)',
  remark: 'CHAR(500)',
  PhotoFile: 'CHAR(200)',
  remidermode: 'CHAR(64)',
  practicalwater: 'CHAR(32)',
  stopsign: 'CHAR(32)',
  mobilephone: 'CHAR(32)',
  /** Whose visit waits here for the server. */
  visitor: 'CHAR(30)',
  refusal: 'CHAR(200)', // why the server didn't take the result
} as const

/** A periodic check of a meter, tied to a reading by `copyId`. */
export const tb_task_cycle = {
  copyId: 'int(20)',
  clientId: 'CHAR(30)',
  cliber: 'CHAR(30)',
  meterNo: 'CHAR(30)',
  factory: 'CHAR(30)',
  meterType: 'CHAR(30)',
  thisTo: 'CHAR(10)',
  cycleDate: 'CHAR(20)',
  PhotoFile: 'CHAR(200)',
  remark: 'CHAR(200)',
  isupload: 'int(10)',
  finished: 'int(10)',
  userNo: 'CHAR(20)', // who made it
  refusal: 'CHAR(200)', // why the server didn't take the result
} as const

/** A packet of the secondary-supply inspection that waits for a network. */
export const tb_task_supply = {
  id: 'CHAR(20)',
  datapacket: 'VARCHAR(3500)',
  isupload: 'int(10)',
  finished: 'int(10)',
  userNo: 'CHAR(20)', // who made it
} as const

const meterWork = {
  id: 'int(20)',
  clientId: 'CHAR(30)',
  clientName: 'CHAR(30)',
  address: 'CHAR(30)',
  assignDate: 'CHAR(20)',
  caliber: 'int(10)',
  linktel: 'CHAR(30)',
  oldMeterNo: 'CHAR(30)',
  oldTo: 'int(20)',
  phone: 'CHAR(20)',
  reason: 'CHAR(20)',
  remark: 'VARCHAR(100)',
  taskDate: 'CHAR(20)',
  type: 'CHAR(10)',
  userNo: 'CHAR(20)',
  isupload: 'int(10)',
  finished: 'int(10)',
  photoFile: 'CHAR(200)',
} as const

const newMeter = {
  newMeterNo: 'CHAR(30)',
  newTo: 'int(20)',
  factory: 'CHAR(30)',
  copymeterno: 'CHAR(30)',
  uptime: 'CHAR(60)',
  meterType: 'CHAR(30)',
  model: 'CHAR(30)',
} as const

/** A meter to change. */
export const tb_task_hb = {
  ...meterWork,
  chType: 'CHAR(30)',
  chDate: 'CHAR(30)',
  ...newMeter,
  refusal: 'CHAR(200)', // why the server didn't take the result
  taskTo: 'CHAR(20)', // the old meter's reading as the task came; stays on the phone
} as const

/** A meter to dismantle. The task goes back whole. */
export const sentRemoval = {
  ...meterWork,
  rmType: 'CHAR(30)',
  rmDate: 'CHAR(30)',
  ...newMeter,
  picno: 'CHAR(200)',
  sumMoney: 'CHAR(30)',
  sumWaterNum: 'CHAR(30)',
  oweMonth: 'CHAR(30)',
} as const

/** Beside it what only the phone knows. */
export const tb_task_cb = {
  ...sentRemoval,
  refusal: 'CHAR(200)', // why the server didn't take the result
  taskTo: 'CHAR(20)', // the old meter's reading as the task came; stays on the phone
} as const

/** A clock-in or clock-out that the server took. */
export const Signin = {
  time: 'CHAR(60)',
  address: 'CHAR(60)',
  gpspoint: 'CHAR(60)',
  userno: 'CHAR(30)',
  remark: 'CHAR(120)',
} as const
