// The workflow engine names the members of its lists in Chinese.

export const toDoBill = {
  billno: '单据编号',
  workno: '工作单号',
  cardno: '户号',
  processid: '处理编号',
  title: '标题',
  address: '地址',
  stepname: '当前节点',
  sysdate: '是否超时',
  flowcode: '流程编码',
  cardname: '主体名称',
} as const

export const household = {
  billno: '单据编号',
  workno: '工作单号',
  cardno: '户号',
  address: '地址',
  hostusername: '业主名称',
  credtype: '业主证件类型',
  credno: '业主证件号码',
  cardname: '户主名称',
  cardcredtype: '户主证件类型',
  cardcredno: '户主证件号码',
  wateraddress: '用水地址',
  telno: '联系电话',
  mobileno: '手机号码',
  clienttype: '用户类型',
  linkmode: '联系方式',
  clientno: '客户编号',
  meterno: '表身号',
  caliber: '口径',
  factory: '厂家',
  model: '型号',
  metertype: '类型',
  newdegree: '新表起度',
  checkremark: '验收备注',
  checkresult: '验收结果',
} as const

/** Rows by column names, made of records by member names, with what every new row starts with. */
function translator(members: Record<string, string>, start: Record<string, string>) {
  const columns = [...Object.keys(members), ...Object.keys(start)].join()
  return (records: readonly object[]) => ({
    columns,
    rows: records.map((record) => {
      const values = record as Record<string, unknown>
      const row = Object.entries(members).map(([column, member]) => [column, values[member]])
      return { ...Object.fromEntries(row), ...start }
    }),
  })
}

export const toDoBillRows = translator(toDoBill, { isupload: '0', finished: '0' })

export const householdRows = translator(household, {
  isupload: '0',
  finished: '0',
  uparams: '0',
  phonefile: '0',
})
