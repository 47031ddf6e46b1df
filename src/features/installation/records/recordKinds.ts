import type { ListsRecords, ProcessRecord, SavesRecord } from '@/api/processRecords'

type Caption = keyof ProcessRecord

/** A kind of process record: everything in which the five differ. */
export interface RecordKind {
  title: string
  listTitle: string
  /** How the form's menu calls the list. */
  menuEntry: string
  /** Of the form; the list's has "List" behind it. */
  page: string
  /** What names the bill in addresses and packets. */
  bill: readonly ('billno' | 'processid' | 'workno')[]
  /** Says in the form's address that a record is changed. */
  flag: 'recordType' | 'mdidType'
  /** The list leaves the opened record under it. */
  key:
    'surveyInfor' | 'approval' | 'checkMsgItem' | 'constructionMsgItem' | 'construtionCompanyItem'
  save: SavesRecord
  alwaysForm?: true
  list: ListsRecords
  fields: readonly RecordField[]
  /** The member that takes the record's number, and the number's label; `always` shows it before there is one. */
  number: { member: string; label?: string; always?: true }
  /** Has no key that empties the form. */
  keepsAnswers?: true
  /** Members that go back as they came. */
  silent?: Record<string, Caption>
  /** What the list tells, the first as the name. */
  lines: readonly Caption[]
}

interface Question {
  /** In the packet. */
  member: string
  /** Entries of the dictionary, by their kind or caption; without them the user types. */
  kind?: string
  caption?: string
  /** A new record names the signed-in user. */
  person?: true
  /** A date, from so many years ago on. */
  date?: number
  /** Bears the mark though it may stay empty. */
  marked?: true
  /** What is said when it is empty. */
  needs?: string
  /** A code that has no name doesn't do. */
  named?: true
}

/** What the form calls `label` bears the same name in the list, unless `record` has another. */
export type RecordField = Question &
  ({ label: Caption; record?: undefined } | { label: string; record: Caption })

export const captionOf = (field: RecordField): Caption =>
  field.record ? field.record : field.label

const whole = ['billno', 'processid', 'workno'] as const

export const surveyRecords: RecordKind = {
  title: '查勘信息',
  listTitle: '查勘信息列表',
  menuEntry: '查勘信息列表',
  page: 'surveyInformation',
  bill: whole,
  flag: 'recordType',
  key: 'surveyInfor',
  save: 'addSurveyData',
  list: 'getSurveyList',
  fields: [
    {
      member: 'pblman',
      label: '查勘人员',
      caption: '查勘人员',
      person: true,
      needs: '请添加查勘人员',
    },
    {
      member: 'pblitem',
      label: '查勘项目',
      record: '查勘内容',
      caption: '查勘内容',
      needs: '请添加查勘项目',
    },
    { member: 'pblresult', label: '查勘结论', caption: '查勘结论', needs: '请添加查勘结论' },
    { member: 'pbldate', label: '查勘日期', date: 60 },
  ],
  number: { member: 'recordid', label: '查勘信息编号' },
  lines: ['查勘人员', '查勘内容', '查勘结论', '编号', '进度编号'],
}

export const approvalRecords: RecordKind = {
  title: '批表信息',
  listTitle: '批表消息列表',
  menuEntry: '批表水表列表',
  page: 'approval',
  bill: ['billno', 'processid'],
  flag: 'mdidType',
  key: 'approval',
  save: 'addMaterData',
  alwaysForm: true,
  keepsAnswers: true,
  list: 'getMaterList',
  fields: [
    { member: 'insnum', label: '数量', marked: true },
    { member: 'watertype', label: '用水类别', caption: '用水类别', needs: '请添加用水类别' },
    {
      member: 'caliber',
      label: '水表口径',
      record: '口径',
      caption: '水表口径',
      needs: '请添加新表口径',
      named: true,
    },
  ],
  number: { member: 'mdid', label: '批表信息' },
  silent: { factory: '水表厂家', metertype: '水表类型', model: '水表型号' },
  lines: ['工程编号', '编号', '数量', '水表类型'],
}

export const acceptanceRecords: RecordKind = {
  title: '验收信息',
  listTitle: '验收信息列表',
  menuEntry: '验收信息列表',
  page: 'checkMsg',
  bill: whole,
  flag: 'recordType',
  key: 'checkMsgItem',
  save: 'addVerifData',
  list: 'getVerifList',
  fields: [
    { member: 'checkdept', label: '验收部门', kind: 'deptcombox', needs: '请添加验收部门' },
    {
      member: 'checkman',
      label: '验收人员',
      record: '验收人',
      kind: 'user',
      person: true,
      needs: '请添加验收人员',
    },
    { member: 'checkdate', label: '验收日期', date: 2 },
    { member: 'checkitem', label: '验收项目', kind: 'checkitem', needs: '请添加验收项目' },
    { member: 'checkresult', label: '验收结论', kind: 'checkresult', needs: '请添加验收结论' },
  ],
  number: { member: 'recordid', label: '施工编号', always: true },
  lines: ['验收部门', '验收人', '编号', '验收项目', '验收结论'],
}

export const constructionRecords: RecordKind = {
  title: '施工信息',
  listTitle: '施工信息列表',
  menuEntry: '施工信息列表',
  page: 'constructionMsg',
  bill: whole,
  flag: 'recordType',
  key: 'constructionMsgItem',
  save: 'addBuidData',
  list: 'getBuildList',
  fields: [
    { member: 'projgroup', label: '施工单位', kind: 'unituser', needs: '请添加施工单位' },
    {
      member: 'builder',
      label: '施工负责人',
      record: '工程负责人',
      kind: 'user',
      person: true,
      needs: '请添加施工负责人',
    },
    { member: 'caliberinfo', label: '总数量', record: '口径数量', needs: '请添加总数量' },
    { member: 'insdatebegin', label: '施工起始时间', date: 2 },
    { member: 'insdateend', label: '施工结束时间', date: 2 },
  ],
  number: { member: 'installid', label: '施工编号', always: true },
  lines: ['施工单位', '工程负责人', '编号', '受理编号', '口径数量'],
}

export const companyRecords: RecordKind = {
  title: '施工单位信息',
  listTitle: '施工单位信息列表',
  menuEntry: '施工单位信息列表',
  page: 'construtionCompany',
  bill: whole,
  flag: 'recordType',
  key: 'construtionCompanyItem',
  save: 'addunitsetData',
  list: 'getProjunitList',
  fields: [
    {
      member: 'bookman',
      label: '操作人员',
      kind: 'bookman',
      person: true,
      needs: '请添加操作人员',
    },
    { member: 'unituser', label: '施工单位', kind: 'unituser', needs: '请添加施工单位' },
    { member: 'contractnumber', label: '发包合同编号' },
    { member: 'corsituat', label: '响应情况', kind: 'corsituat', marked: true },
    { member: 'operatetime', label: '操作日期', date: 2 },
  ],
  number: { member: 'unitid' },
  lines: ['施工单位', '操作人员', '编号', '受理编号', '备注'],
}
