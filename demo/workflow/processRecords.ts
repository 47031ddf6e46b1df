/*
 * Registers a route to save and a route to list for each entry of kinds, so another kind of record
 * takes only another entry. The captions of an entry serve twice: they yield the fields that a
 * packet is checked against, and the names under which keep stores its values. Records are held by
 * kind and bill in one map of the world, and both routes look up the bill before they touch them.
 */
import { Router } from 'express'
import type { ProcessRecord } from '../../src/api/processRecords'
import { complaint, type Fields } from '../fields'
import { mis, Refusal, Reply, type Call } from '../strict'
import type { World } from '../world'
import { bills } from './allBills'
import { asker, atStep } from './members'

/** What the staff note about a bill on its way: surveys, meters, acceptances, work and companies. */
const router = Router()
export default router

type Caption = keyof ProcessRecord

interface Kind {
  save: string
  list: string
  /** The member that takes a record's number. */
  number: string
  /** The captions of the list, by the members of a packet. A "*" marks what must be filled in. */
  captions: Record<string, Caption | `${Caption}*`>
  /**
   * Set where a packet is read as plain fields even if the request is declared as JSON.
   */
  form?: true
}

const kinds: Kind[] = [
  {
    save: 'addSurveyData',
    list: 'getSurveyList',
    number: 'recordid',
    captions: {
      workno: '进度编号',
      pbldate: '查勘日期*',
      pblitem: '查勘内容*',
      pblman: '查勘人员*',
      pblresult: '查勘结论*',
      remark: '备注',
    },
  },
  {
    save: 'addMaterData',
    list: 'getMaterList',
    number: 'mdid',
    form: true,
    captions: {
      factory: '水表厂家',
      metertype: '水表类型',
      model: '水表型号',
      caliber: '口径*',
      insnum: '数量',
      remark: '备注',
      watertype: '用水类别*',
    },
  },
  {
    save: 'addVerifData',
    list: 'getVerifList',
    number: 'recordid',
    captions: {
      workno: '受理编号',
      checkdate: '验收日期*',
      remark: '备注',
      checkitem: '验收项目*',
      checkman: '验收人*',
      checkresult: '验收结论*',
      checkdept: '验收部门*',
    },
  },
  {
    save: 'addBuidData',
    list: 'getBuildList',
    number: 'installid',
    captions: {
      workno: '受理编号',
      remark: '备注',
      insdatebegin: '施工起始时间*',
      insdateend: '施工结束时间*',
      projgroup: '施工单位*',
      caliberinfo: '口径数量*',
      builder: '工程负责人*',
    },
  },
  {
    save: 'addunitsetData',
    list: 'getProjunitList',
    number: 'unitid',
    captions: {
      workno: '受理编号',
      bookman: '操作人员*',
      operatetime: '操作日期*',
      unituser: '施工单位*',
      remark: '备注',
      corsituat: '响应情况',
      contractnumber: '发包合同编号',
    },
  },
]

/**
 * Returns the array held in the map, not a copy, and puts an empty one there on first use, so what
 * keep pushes or changes is what the list route sends. The save name is part of the key, as in
 * "addSurveyData 42", to keep the kinds of one bill apart.
 */
const records = (world: World, { save }: Kind, billno: string): ProcessRecord[] => {
  const all = world.part('processRecords', () => new Map<string, ProcessRecord[]>())
  const key = `${save} ${billno}`
  return all.get(key) ?? all.set(key, []).get(key)!
}

/** Adds a record, or changes the one with its number. */
function keep({ world, body }: Call, kind: Kind): Reply {
  const { billno } = bills(world).find(body)
  const kept = records(world, kind, billno)
  // Turns members into captions without their star: pbldate becomes 查勘日期. A member that was not
  // sent becomes '', and so also empties the old value when a record is changed.
  const captioned = Object.entries(kind.captions).map(([member, caption]) => [
    caption.replace('*', ''),
    body[member] ?? '',
  ])
  // An empty number asks for a new record; any other must belong to a record of this bill and
  // kind.
  const number = body[kind.number]
  const record = kept.find(({ 编号 }) => 编号 === number)
  if (number && !record) throw new Refusal(`编号 ${number} 不存在`)
  const told: ProcessRecord = Object.fromEntries(captioned)
  // A change keeps 编号 and 工程编号, as told holds neither. A new number is the billno followed by the
  // next position: the third record of bill 42 gets 423. This stays unique only as long as no
  // record is removed from the list.
  if (record) Object.assign(record, told)
  else kept.push({ 编号: `${billno}${kept.length + 1}`, 工程编号: billno, ...told })
  return new Reply({ success: true, msg: '保存成功' })
}

const key: Fields = { ...asker, ...atStep }

for (const kind of kinds) {
  // The star decides the check: pblitem must be filled, while remark may be empty.
  const members = Object.entries(kind.captions).map(([member, caption]) => [
    member,
    caption.endsWith('*') ? 'filled' : 'text',
  ])
  // The record's own number is 'text' and not 'filled', since a new record has none yet.
  const fields: Fields = { ...key, ...Object.fromEntries(members), [kind.number]: 'text' }
  // As JSON the packet is the text of one member.
  const asText = mis<{ data: string }>(
    (call) => {
      // Until here only the wrapper was checked. The packet inside must be parsed and pass the
      // same fields as the other route before keep may read it.
      const body = JSON.parse(call.body.data)
      const wrong = complaint(body, fields)
      if (wrong) throw new Refusal(`参数错误：${wrong}`, 400)
      return keep({ ...call, body }, kind)
    },
    { encoding: 'json', fields: { data: 'filled' } },
  )
  // One edition sends all of them so.
  const asForm = mis((call) => keep(call, kind), { encoding: 'json1', fields })
  // Chosen for each request: addMaterData goes to asForm in any case, the other kinds only if the
  // request is not JSON.
  router.post(`/${kind.save}`, (request, ...rest) =>
    (kind.form || !request.is('json') ? asForm : asText)(request, ...rest),
  )
  router.post(
    `/${kind.list}`,
    mis(
      ({ world, body }) => {
        const { billno } = bills(world).find(body)
        return new Reply({ success: true, msg: '操作成功', data: records(world, kind, billno) })
      },
      { encoding: 'form', fields: key },
    ),
  )
}
