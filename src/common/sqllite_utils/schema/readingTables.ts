import { pick } from './pick'

// The servers named these columns. One without a note speaks for itself, or isn't used yet.

const upToPreviousState = {
  rwid: 'int(20)',
  clientId: 'CHAR(30)',
  clientName: 'CHAR(30)',
  meterNo: 'CHAR(30)',
  qfh: 'CHAR(30)', // number of the seal
  copyMeterId: 'CHAR(30)', // number of the meter's place
  address: 'CHAR(100)',
  cliber: 'int(20)', // calibre
  waterType: 'CHAR(30)',
  oldTo: 'CHAR(10)', // last reading of a replaced or zeroed meter
  newTO: 'CHAR(10)', // first reading of the new one
  preTo: 'CHAR(10)', // previous reading
  thisTO: 'CHAR(10)', // this reading
  preCopyDate: 'CHAR(20)',
  thisCopyDate: 'CHAR(20)',
  copyDate: 'CHAR(20)',
  cbnf: 'CHAR(10)', // area of the book
  cbyf: 'CHAR(10)', // the area's name
  waterState: 'CHAR(10)', // how water is used: "01:正常"
  userState: 'CHAR(10)', // the customer's: "02:新装"
  linkPhone: 'CHAR(10)',
  hostName: 'CHAR(20)',
  ycbz: 'int(10)', // 1 or 3: unusual usage that the reader confirmed
  avgwaterNum: 'int(10)',
  copyNo: 'int(5)', // place in the reading order
  sheetNo: 'CHAR(10)', // meter book
  sheetName: 'CHAR(20)',
  copyId: 'int(10)', // the server's id of this period's reading
  hnyy: 'CHAR(10)',
  zbbz: 'int(20)',
  byyl: 'int(10)', // usage of this reading
  lastWaterNum: 'int(10)', // usage of the previous period
  ztrq: 'CHAR(20)', // when the meter was changed
  sbwz: 'CHAR(200)', // where the meter is
  arrearsNum: 'int(10)',
  arrearsMoney: 'VARCHAR(20)',
  accountType: 'CHAR(20)',
  bnhs: 'int(10)', // kind of customer
  isupload: 'int(10)', // 1: the server has the result
  uploaddate: 'CHAR(20)',
  finished: 'int(10)', // 1: the reader has done it
  nfccardid: 'CHAR(20)',
  gpspoint: 'CHAR(20)',
  gpsremark: 'CHAR(20)',
  maxRead: 'int(20)', // after this the meter begins again
  topLimit: 'VARCHAR(20)', // usual usage, in percent of the average
  lowLimit: 'VARCHAR(20)',
  copyUser: 'CHAR(10)',
  waterPrice: 'VARCHAR(20)',
  sfje: 'VARCHAR(20)', // estimated fee
  nfcwritetime: 'CHAR(10)',
  nfcreadtime: 'CHAR(10)',
  memoInfo: 'CHAR(100)',
  yhsl: 'CHAR(10)',
  balance: 'VARCHAR(20)',
  byje: 'VARCHAR(20)',
  mobileNo: 'CHAR(10)',
  PhotoTime: 'CHAR(10)',
  PhotoFile: 'CHAR(100)',
  scantime: 'CHAR(10)', // reading period
  xysl: 'int(10)', // kind of meter, or where the book's meters are
  state: 'int(10)',
  dlid: 'CHAR(10)',
  sfjt: 'int(10)', // 1: the price rises in tiers
  isphoto: 'int(10)', // 1: nothing is saved without a photo
  picno: 'CHAR(200)',
  znjje: 'VARCHAR(20)',
  userno: 'CHAR(10)',
  rwbz: 'CHAR(200)',
  q1sl: 'int(10)',
  q2sl: 'int(10)',
  tqsl: 'int(10)',
  isprint: 'int(5)',
  lowIncomeNum: 'int(10)',
  basicpicno: 'CHAR(500)', // photos of where the meter is
  basicgpspoint: 'CHAR(30)', // its BD-09 point
  gcphoto: 'CHAR(300)',
  gcbeizhu: 'CHAR(300)', // water state of the previous reading
} as const

const fromSupplement = {
  waterSupplement: 'int(10)',
  videoFile: 'CHAR(100)',
  voiceFile: 'CHAR(100)',
  totolMeter: 'CHAR(10)', // 1: the reader may add a fee
  extrateFee: 'CHAR(20)',
  meterNumber: 'CHAR(60)',
  preMemoInfo: 'CHAR(500)',
  stopWaterFlag: 'CHAR(30)',
  sheetnoGps: 'CHAR(64)',
  cycleFlag: 'CHAR(10)', // 1: has periodic checks
  cycleFinish: 'CHAR(10)', // 2: the check is done
  factory: 'int(10)',
  meterType: 'int(10)',
  checkManner: 'int(10)',
  sfhh: 'CHAR(10)', // 1: several uses share the water
  changewater: 'CHAR(10)', // usage on the replaced meter
  thiswaterfee: 'CHAR(10)',
  cbdj: 'CHAR(10)', // price of a cubic metre
  totalstate: 'CHAR(10)', // goes back with the reading as it came
  reducstate: 'CHAR(10)', // 1: the sewage fee is reduced
  reducratio: 'CHAR(20)', // by so many percent
  hostuserno: 'CHAR(20)',
  yhdb: 'CHAR(10)', // 1: one customer with several meters
  refusal: 'CHAR(200)', // why the server didn't take the result
} as const

/** A meter to read: one row a customer meter. */
export const tb_task = { ...upToPreviousState, ...fromSupplement } as const

/** A reading to review (复核) or to take again (复抄); `extendId` names the assignment on the server. */
export const tb_task_again = {
  ...upToPreviousState,
  preTo: 'int(10)',
  extendId: 'CHAR(15)',
  ...fromSupplement,
} as const

/** An inspection. `checkid` is its key. */
export const tb_task_xj = {
  ...pick(tb_task, [
    'rwid',
    'clientId',
    'clientName',
    'meterNo',
    'qfh',
    'copyMeterId',
    'address',
    'cliber',
    'waterType',
    'preCopyDate',
    'thisCopyDate',
    'copyDate',
    'cbnf',
    'cbyf',
    'waterState',
    'userState',
    'linkPhone',
    'hostName',
    'ycbz',
    'avgwaterNum',
    'copyNo',
    'sheetNo',
    'sheetName',
    'copyId',
    'byyl',
    'lastWaterNum',
    'sbwz',
    'arrearsNum',
    'arrearsMoney',
    'isupload',
    'uploaddate',
    'finished',
    'gpspoint',
    'gpsremark',
    'maxRead',
    'topLimit',
    'lowLimit',
    'copyUser',
    'waterPrice',
    'sfje',
    'nfcwritetime',
    'nfcreadtime',
    'memoInfo',
    'yhsl',
    'balance',
    'byje',
    'mobileNo',
    'PhotoTime',
    'PhotoFile',
    'scantime',
    'xysl',
    'state',
    'dlid',
    'sfjt',
    'isphoto',
    'picno',
    'znjje',
    'userno',
    'rwbz',
    'lowIncomeNum',
    'basicpicno',
  ]),
  checkid: 'CHAR(20)',
  createuser: 'CHAR(20)',
  createdate: 'CHAR(20)',
  checktype: 'CHAR(20)',
  checkuser: 'CHAR(20)',
  checkdate: 'CHAR(20)',
  checkcontent: 'CHAR(200)',
  checkremark: 'CHAR(200)',
  plandate: 'CHAR(20)',
  approveuser: 'CHAR(20)',
  approvedate: 'CHAR(20)',
  approveresult: 'CHAR(20)',
  approveremark: 'CHAR(200)',
  valiad: 'CHAR(20)',
  organo: 'CHAR(20)',
  regionname: 'int(10)',
  isSuspend: 'int(5)',
  preMemoInfo: 'CHAR(500)',
  stopWaterFlag: 'CHAR(30)',
} as const
