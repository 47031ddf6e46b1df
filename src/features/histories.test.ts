import { it, vi } from 'vitest'
import { playHistories, type Pick, type World } from '../../tests/histories'
import { COLLEAGUE, ME, sharedPhone } from '../../tests/sharedPhone'
import type { HouseholdRecord, MeterRecord } from '@/api/households'
import { newPhone } from '@/common/sqllite_utils/phone.fake'
import type { List } from '@/engines/lists'
import { memoryFiles } from '@/platform/files.memory'

const files = memoryFiles()
vi.mock('@/platform/files', () => ({ files }))
vi.mock('@/http/upload')
vi.mock('@/platform/camera')
vi.mock('@/platform/dialogs')
vi.mock('@/platform/location')
vi.mock('@/platform/navigation')
vi.mock('./dictionary')

const { link } = await newPhone()

async function startApp() {
  const { useLink } = await import('@/platform/database')
  useLink(link)
  return {
    ...(await import('@/common/sqllite_utils/sqlutil')),
    ...(await import('@/engines/lists')),
    ...(await import('@/http/upload')),
    ...(await import('@/platform/camera')),
    ...(await import('@/platform/location')),
    ...(await import('@/platform/navigation')),
    ...(await import('@/platform/storage')),
    ...(await import('./installation/household/householdList')),
    ...(await import('./installation/household/manners')),
    ...(await import('./installation/household/meterForm')),
    ...(await import('./installation/household/nextStep')),
    ...(await import('./installation/household/openHousehold')),
    ...(await import('./installation/offline/keptHousehold')),
    ...(await import('./installation/offline/keptHouseholds')),
    ...(await import('./workflow/bill/openBill')),
    ...(await import('./workflow/offline/mirror')),
    ...(await import('./workflow/offline/sendAll')),
    ...(await import('./workflow/offline/waiting')),
  }
}
let app = await startApp()

const bill = { billno: 'B1', processid: 'P1' }
const listed = { 单据编号: 'B1', 处理编号: 'P1', 工作单号: 'W1', 流程类型: '2', 节点类型: '2' }
const step = { stepname: '工程施工', stepid: 'S', nodetype: '2', bustype: '2', data: [] }
const choices = { 水表厂家: '江岸', 水表类型: '旋翼', 水表型号: 'LXS' }
const dictionary = Object.entries(choices).map(([xm, pav]) => ({ xm, pav, pam: '1' }))
const meters = { 新表起度: '0', 口径: 'DN15', 厂家: '1', 类型: '1', 型号: '1' }

interface House {
  /** A new customer has none yet. */
  clientno: string
  name: string
  /** The later it was recorded, the higher is its number. */
  meter: number
  photos: string
}

async function aDay(tell: (line: string) => void) {
  const phone = sharedPhone(answer, begin)
  const { heal, letThrough, never, signIn, starts, wrong } = phone
  const houses = ['', 'K2', 'K3'].map((clientno, at): House => ({
    clientno,
    name: `张${at + 1}`,
    meter: 0,
    photos: '',
  }))
  /** Whose photo each is, by the engine's name for it. */
  const photos = new Map<string, string>()
  const photoOf = (name: string) => {
    const id = `F${photos.size}`
    photos.set(id, name)
    return id
  }
  let refused = ''
  let count = 0
  const isThere = (meter: string, name: string) =>
    houses.some((house) => name.endsWith(house.name) && house.meter >= Number(meter))
  /** What had to go out before the bill, when its user gave that on. */
  let before: string[] = []

  function build({ userno, clientno = '', meterno, filename }: MeterRecord) {
    const house = houses.find((each) => each.clientno === clientno)!
    const { name, meter } = house
    if (name === refused) return { success: false, msg: '表身号已被使用' }
    const ids = String(filename).split(',')
    const isOwn = ids.every((id) => photos.get(id) === name)
    never(!isOwn, `${name} has photos of ${ids.map((id) => photos.get(id))}`)
    // What a colleague has left on its way may always come later than what is sent now.
    const isOlder = Number(meterno) < meter && userno === phone.me()
    never(isOlder, `${name}: ${meterno} goes over the newer ${meter}`)
    tell(`the engine takes ${meterno} for ${name}`)
    Object.assign(house, { meter: Number(meterno), photos: filename })
    return { success: true, msg: '保存成功' }
  }

  const recordOf = ({ clientno, name, meter, photos }: House): HouseholdRecord => ({
    ...{ ...meters, 单据编号: 'B1', 工程编号: 'W1', 户号: clientno, 客户编号: clientno },
    ...{ 业主名称: name, 户主名称: name, 表身号: meter || null, 施工图片: photos },
  })

  function answer(path: string, body: Record<string, string>): object {
    if (path === 'updateProjectData') return build(body)
    if (path === 'batchUpdateProjectData') return build(Object(body)[0])
    if (path === 'dealBill') {
      const missing = phone.lost(isThere).filter((words) => before.includes(words))
      never(missing.length, `the bill goes on though ${missing}`)
      return { code: 200 } // others have to decide, too: it stays
    }
    if (path === 'getTaskDetail') return { code: 200, data: [step] }
    if (path === 'getSelfUserTask')
      return { code: 200, data: [{ ...listed, 当前节点: step.stepname }], totalcount: 1 }
    if (path !== 'getProjectList') return { success: 1, data: [] }
    const { state, hh } = JSON.parse(body.data)
    const data = houses
      .filter(
        ({ meter, clientno }) => (meter ? '2' : '1') === String(state) && clientno.includes(hh),
      )
      .map(recordOf)
    return { success: true, data, totalcount: data.length, totalsumcount: houses.length }
  }

  const upload = (_: string, [{ file }]: { file: Blob }[]) =>
    phone.send('work', async () => {
      const fileid = photoOf(await file.text())
      return { statusCode: 200, data: [{ fileid }] }
    })

  async function begin() {
    app = await startApp()
    app.storage.set('dictionary', JSON.stringify(dictionary))
    vi.mocked(app.getLocation).mockRejectedValue(new Error('no fix'))
    vi.mocked(app.uploadFiles).mockImplementation(upload as never)
  }

  /** What the page does to which a list has led. */
  async function opened() {
    const [page, query] = vi.mocked(app.navigation.open).mock.lastCall!
    if (page.endsWith('ListSubstance')) {
      const { household, row } = await app.openKeptHousehold()
      return { household, manner: app.correctionOffline(household, row) }
    }
    const { household } = app.openHousehold(query as never)
    if (page.endsWith('doneConstruction')) return { household, manner: app.correction(household) }
    const isOnline = Object(query).showd === '1'
    const manner = isOnline ? app.newMeterOnline(household) : app.newMeterOffline(household, bill)
    return { household, manner }
  }

  async function records(list: List<object>, pick: Pick) {
    const state = app.useList(list)
    await state.turnTo(0)
    const { rows = [] } = state.current.value
    if (!rows.length) return undefined
    await state.open(pick(rows))
    const { household, manner } = await opened()
    const name = String(household.业主名称)
    const meter = `${++count}`
    const form = await phone.opens(() =>
      phone.noted(`${phone.me()} ${name}`, meter, app.meterForm(household, bill, manner)),
    )
    if (!form) return undefined
    const labels = form.form.value!.fields.map(({ label }) => label)
    await form.enters({ 新表身号: meter, ...(labels.includes('水表厂家') && choices) })
    vi.mocked(app.pickImages).mockResolvedValue([new Blob([name])])
    if (!form.values.value.photos.length || pick([false, true]))
      await form.photographs(labels.find((label) => label.endsWith('图片'))!)
    const tap = () => form.run(form.form.value!.actions.at(-1)!)
    return { what: `${meter} for ${name} (${manner.name})`, tap }
  }

  const ofBill = (ListType: string, showd: string) => () =>
    app.householdList({ ...bill, ListType, showd }).list as List<object>
  const waiting = () => app.builtOffline('B1') as List<object>
  const sent = () => app.builtOffline() as List<object>
  const saves =
    (...lists: (() => List<object>)[]) =>
    async (pick: Pick) => {
      heal()
      const record = await records(pick(lists)(), pick)
      return record && `${record.what} ${await starts(pick, record.tap)}`
    }

  await begin()
  await phone.begin()
  const tables = ['tb_sys_data', 'tb_data_list', 'pht_record_billno']
  await app.together(tables.map((table) => ({ sql: `delete from ${table}` })))
  for (const who of [COLLEAGUE, ME]) {
    await signIn(who)
    await app.downloadBills()
  }

  return {
    work: {
      builds: saves(ofBill('1', '2'), ofBill('1', '2'), ofBill('1', '1')),
      corrects: saves(waiting, sent, ofBill('3', '1')),
      uploads: (pick) => starts(pick, () => app.sendAll('?')),
      async 'gives the bill on'(pick) {
        heal()
        await letThrough() // an earlier tap, too, may have been on its way
        await app.openBill({ ...bill, showd: '1' })
        before = phone.lost(isThere).filter((words) => words.includes(phone.me()))
        const tap = app.toNextStep(bill, phone.pass)
        return starts(pick, () => tap().catch(() => {}))
      },
      async 'somebody elsewhere'(pick) {
        // Between the app's question and its record he may always be quicker.
        await letThrough()
        const house = pick(houses)
        Object.assign(house, { meter: ++count, photos: photoOf(house.name) })
        return `records ${count} for ${house.name}`
      },
    },
    trouble: {
      ...phone.common,
      'uploads the households': (pick) => starts(pick, () => app.uploadHouseholds('B1')),
      'loads the list': (pick) => starts(pick, () => app.downloadBills()),
      'the engine refuses': (pick) => (refused = pick([...houses.map(({ name }) => name), ''])),
    },
    async end() {
      refused = ''
      await phone.evening()
      for (const who of [ME, COLLEAGUE]) {
        await signIn(who)
        await app.sendAll('?')
        // What stays for a newer one is corrected.
        for (let at = 0; at < houses.length; at++) {
          await (await records(waiting(), ([first]) => first))?.tap()
          await phone.pass()
          await app.sendAll('?')
        }
        never((await app.allUnsent()).length, `${who} has work that never leaves the phone`)
      }
      for (const words of phone.lost(isThere)) wrong.add(words)
      return [...wrong]
    },
  } satisfies World
}

it('a household is as its last builder has saved it, with its own photos', () =>
  playHistories(aDay, { histories: 120, length: 25 }))
