import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { afterAll, beforeAll, expect, it, vi } from 'vitest'
import { createDemo } from '.'
import { loginKey } from './cipher'

const server = createServer(createDemo())

beforeAll(async () => {
  await new Promise<void>((ready) => server.listen(0, ready))
  const origin = `http://localhost:${(server.address() as AddressInfo).port}`
  vi.stubEnv('VITE_BUSINESS_URL', `${origin}/business/`)
  vi.stubEnv('VITE_WORKFLOW_PLATFORM_URL', `${origin}/services/workflow-platform/`)
  vi.stubEnv('VITE_RECOGNITION_URL', `${origin}/services/recognition/`)
  vi.stubEnv('VITE_WAREHOUSE_URL', `${origin}/services/warehouse/`)
  vi.stubEnv('VITE_GEOCODER_URL', `${origin}/services/map/`)

  const { storage } = await import('@/platform/storage')
  const login = { username: '1001', password: '123456', tenantCode: '' }
  const reply = await fetch(`${origin}/business/interface/userInfo/unifyPlatLogin`, {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify(login),
  })
  const { token } = (await reply.json()).data
  const stored = { token, userno: '1001', ltdno: '101', deptNo: '10102' }
  const platform = { userId: '881001', tenantId: '7', tenant: 'water_east', userName: '1001' }
  for (const [key, value] of Object.entries({ ...stored, ...platform })) storage.set(key, value)
})
afterAll(() => {
  server.close()
  vi.unstubAllEnvs()
})

const never = () => {
  throw new Error('There is no staging')
}
const clientId = '0102003001'
const book = { sheetNo: '@010201@', copyUser: '1001', clientId: '' }

it('takes every request in the form in which the app sends it', async () => {
  const copy = await import('@/api/copy')
  const salary = await import('@/api/salary')
  const customers = await import('@/api/customers')
  const dictionary = await import('@/api/dictionary')
  const attendance = await import('@/api/attendance')
  const positionCheck = await import('@/api/positionCheck')
  const inspection = await import('@/api/inspection')
  const workflow = await import('@/api/workflow')
  const arrears = await import('@/api/arrears')
  const fees = await import('@/api/fees')
  const census = await import('@/api/census')
  const system = await import('@/api/system')
  const file = await import('@/api/file')
  const billLists = await import('@/api/billLists')
  const bills = await import('@/api/bills')
  const billForms = await import('@/api/billForms')
  const households = await import('@/api/households')

  const tasks = await copy.getCopyData({ ...book, taskType: '1' })
  const copyId = String(tasks.data![0].copyId)
  const point = { latitude: 32.05, longitude: 118.8 }
  const clock = { address: '', checkWorkDate: '2027-01-05', clockTime: '08:58:00', equipmentId: '' }

  const part = { page: 1, pagenum: 20 }
  const rows = (await billLists.getSelfUserTask({ flowcode: 'XZYH' }, part)).data || []
  const bill = { billno: `${rows[0].单据编号}`, processid: `${rows[0].处理编号}` }
  const step = { flowcode: 'XZYH', stepname: '工程施工' }
  const ok = (answer: Promise<unknown>) => answer.then(() => ({ code: 200, msg: '' }))

  const requests = {
    waitingBills: () => billLists.getSelfUserTaskCount(),
    handledBills: () => billLists.getBusFinishBillist({ nodetype: '2' }, part),
    allBills: () => billLists.getBusMonitorBillist({ hh: clientId }, part),
    orders: () => billLists.getTaskInfoForOq({}, part, 'dbwl'),
    orderCounts: () => billLists.getTaskCountForOq(),
    applications: () => billForms.getApplyList('Applicationwater'),
    bill: () => ok(bills.getTaskDetail(bill)),
    nextPeople: () => ok(bills.getNextAppuserByStepName({ ...step, stepid: bill.processid })),
    peopleNow: () => ok(bills.getQueryDealUserList({ ...bill, deptno: '10102' })),
    builds: () => ok(bills.getAPPForm(bill)),
    budget: () => ok(bills.getBudgetFee(bill)),
    stepsBack: () => ok(bills.getBackProcessStep(bill)),
    stepsOn: () => ok(bills.getProcessListByBillno(bill)),
    newHandlers: () => ok(bills.saveDealUser(bill, 'XZYH', '1001')),
    startable: () => ok(billForms.getFlowList()),
    newBill: () => ok(billForms.getGridInfo({ flowcode: 'FeePriceChange', cardno: '' })),
    knownCustomer: () => ok(billForms.getUserFormByCardno(clientId)),
    teams: () => ok(billForms.getDynamicdDictionary('buildteam')),
    streets: () =>
      ok(billForms.getCascadeDataForNew({ type: 'a-b', parentValue: 'E', bColumn: 'b' })),
    toBuild: async () => ({ code: 200, ...(await households.getProjectList(bill, 1, part)) }),
    toCheck: () => ok(households.getUserWaterList(bill, '')),
    books: () => copy.getSheetList({ sheetNo: '', copyUser: '1001', taskType: '1' }),
    reviews: () => copy.getCopyData({ ...book, sheetNo: '', taskType: '4' }),
    rereads: () => copy.getCopyData({ ...book, sheetNo: '', taskType: '5' }),
    zero: () => copy.manualZero({ clientId, copyId, oldTo: '99', newTo: '0' }),
    cancelZero: () => copy.cancelManualZero({ clientId, copyId }),
    payOfBooks: () => salary.querySheetNoList({ sheetNo: '', page: 1, pageNum: 20 }),
    pay: () => salary.querySalaryTotal(),
    payOfUsers: () =>
      salary.queryUserList({ sheetNo: '010201', clientId: '', page: 1, pageNum: 20 }),
    waterFee: () => salary.queryWaterFee(clientId, copyId),
    history: () => salary.queryHistoryPic(clientId, 1),
    names: () => dictionary.getDataDictionary('waterstatus,caliber'),
    refresh: () => customers.getClientInfos(clientId, { isSplit: 1 }),
    change: () =>
      customers.updClientInfo({
        clientId,
        fieldName: '手机号码',
        oldValue: null,
        newValue: '13800000000',
      }),
    clockIn: () => attendance.checkWork({ ...clock, ...point, signType: '签到' }),
    due: () => copy.getCopyMeterNums(),
    readers: () => positionCheck.getCopyUserList(),
    byPosition: () => positionCheck.installUser([{ insState: 2, userNo: '1001' }]),
    fee: () => fees.queryfee({ clientId, copyId, thisTo: '5000', option: '0' }),
    report: () =>
      inspection.addProjectInfo({
        applyreson: '井盖破损',
        managetype: '4',
        clientId,
        address: '青石巷9号',
      }),
    surveys: () => customers.getMeterSurvey(clientId),
    workflowDictionary: () => workflow.getDataDictionary('101'),
    flows: () => workflow.getFlowStepList(),
    flowCodes: () => workflow.getFlowcode(),
    arrears: () => arrears.getReminderFeeData(),
    prices: () => fees.getCbjSysParams(),
    census: () => census.downloadSurvey(),
    version: () => system.getUniAppVersion('velmora', '1.0.0'),
    agreement: () => system.readAgreement(),
    lastPhotos: () => file.searchClientFileid(clientId),
  }
  const refused: unknown[] = []
  for (const [name, send] of Object.entries(requests)) {
    const { code, msg } = await send()
    if (code !== 200) refused.push([name, msg])
  }
  expect(refused).toEqual([])
})

it('moves a bill through its flow as its handler decides', async () => {
  const lists = await import('@/api/billLists')
  const api = await import('@/api/bills')
  const { uploadFiles } = await import('@/http/upload')
  const part = { page: 1, pagenum: 100 }
  const waiting = async () => (await lists.getSelfUserTask({}, part)).data || []
  const named = async (step: string) => {
    const row = (await waiting()).find(({ 当前节点 }) => 当前节点 === step)!
    return { billno: `${row.单据编号}`, processid: `${row.处理编号}` }
  }
  const stepOf = async (bill: { billno: string; processid: string }) =>
    (await api.getTaskDetail(bill))[0].stepname
  const decide = (bill: { billno: string; processid: string }, also: object) =>
    api.dealBill({
      ...{ userno: '1001', ltdno: '101', dealresult: '1', dealremark: '同意', dealuser: '1001' },
      bustype: '1',
      ...bill,
      ...also,
    })

  const repair = await named('维修')
  await expect(decide(repair, { repairresult: '', fieldids: '' })).rejects.toThrow('维修结果未填写')
  const url = `${process.env.VITE_BUSINESS_URL}workflowN/api/appService/upload`
  const photo = { name: 'files', file: new Blob(['pipe']), filename: '1.jpg' }
  const { data } = await uploadFiles<{ fileid: string }[]>(url, [photo], {})
  const filled = { repairresult: '1', repairtime: '2027-01-05 10:00', repairpic: data[0].fileid }
  await decide(repair, { ...filled, fieldids: data[0].fileid })
  expect(await stepOf(repair)).toBe('回访')
  expect((await waiting()).some(({ 单据编号 }) => 单据编号 === repair.billno)).toBe(false)
  await expect(decide(repair, {})).rejects.toThrow('已被处理')
  await api.undoProcesses(repair.billno)
  expect(await stepOf(repair)).toBe('维修')

  const claimed = await named('任务领取')
  await decide(claimed, {})
  expect(await named('审核')).toEqual(claimed)
  await decide(claimed, { dealresult: '2', dealremark: '退回', stepname: '受理' })
  expect(await stepOf(claimed)).toBe('受理')
  const history = await api.getDealProcessInfo({ billno: claimed.billno })
  expect(history.slice(-2).map(({ statusname }) => statusname)).toEqual(['已完成', '未完成'])
})

it('takes photos, and answers for the services of others', async () => {
  const { isStored, uploadPhotos } = await import('@/api/file')
  const photo = { file: new Blob(['a meter']), filename: '20270105/1001-0102003001-202715957.jpg' }
  expect(isStored(await uploadPhotos([photo]))).toBe(true)
  expect(isStored(await uploadPhotos([photo, photo], { taskSent: true }))).toBe(true)

  const { getAllowedFlows } = await import('@/api/workflow')
  expect((await getAllowedFlows()).records).toHaveLength(3)
  const { addressAt } = await import('@/api/geocoder')
  const { recommend } = await addressAt({ latitude: 32.05, longitude: 118.8 })
  expect(recommend).toContain('街道')
  const { recognitionLogin, scanWaterMeter } = await import('@/api/recognition')
  const { token } = await recognitionLogin()
  const scan = await scanWaterMeter(photo.file, photo.filename, token!)
  expect(Number(scan.data?.waterNum)).toBeGreaterThan(0)
})

it('books meters in and out of the warehouse, whatever server was typed in at the login', async () => {
  const { storage } = await import('@/platform/storage')
  const warehouse = await import('@/api/warehouse')
  storage.set('ip', '10.0.0.5')
  storage.set('port', '8080')
  const people = { handleKeeper: '881001', warehouseKeeper: '701' }
  const common = { ...people, quantity: '2', meterUsage: '1,2', remark: '' }
  const [contract] = await warehouse.getContractIdAndNoByNo('018')
  const meters = await warehouse.getMeterInfoByMeterNo(['418823601', '418823602', '5'])
  const { inBound, outBound } = warehouse
  await inBound.stage({
    meterInfoList: meters,
    ...common,
    contractId: String(contract.id),
    contractNo: contract.contractNo,
    inboundType: '1',
    warehouse: '1',
    purchaseUnit: '',
  })
  const staged = await warehouse.selectMeterInfoStaging()
  const corrected = staged.map((meter) => ({ ...meter, oldMeterNo: meter.meterNo, caliber: '25' }))
  await warehouse.updateMeterInfoStaging(corrected)
  expect(await inBound.summary()).toMatchObject({ caliberTotalList: [{ caliber: '25', total: 2 }] })
  const staging = await inBound.staged()
  await inBound.book(staging || never())
  await expect(inBound.book(staging || never())).rejects.toThrow('没有待确认的数据')

  const binding = { outboundType: '4', bindingType: '2' }
  const everything = { workflowId: '', workflowName: '', objectName: '', createTime: '' }
  const orders = await warehouse.getWorkflowMeterInfoList(
    { ...everything, bindingNum: 'KB-61' },
    1,
    binding,
  )
  const workflowIdS = orders.records.map(({ workflowId }) => workflowId)
  const counts = await warehouse.getWorkflowMeterCountInfoList({ workflowIdS }, binding)
  expect(counts).toMatchObject({ meterTotalNum: 6, waitOutboundNum: 6 })
  const picture = await warehouse.storeFile(new Blob(['a box']), 'box.jpg')
  expect(await (await warehouse.readFile(picture.ossId)).text()).toBe('a box')
  await outBound.stage({
    meterInfoList: await warehouse.getMeterInfoByMeterNo(['418823601', '418823602']),
    ...common,
    contractNos: contract.contractNo,
    outboundType: '1',
    useUnit: '1',
    fileList: [picture],
  })
  await outBound.drop()
  expect(await outBound.staged()).toBeFalsy()

  const { records } = await inBound.records({
    inboundId: '',
    inboundDateStart: '',
    inboundType: '1',
    contractNo: '',
  })
  const booked = await inBound.metersOf(String(records[0].inboundId))
  expect(booked.map(({ meterNo }) => meterNo)).toEqual(['418823601', '418823602'])
})

it('shares the key of the login packet with the app', async () => {
  const { settings } = await import('@/config/settings')
  expect(loginKey).toBe(settings.loginKey)
})
