import { forEdition } from '@/config/forEdition'

interface WorkflowEdition {
  /** What the users call the one whom a bill is about, and its number. */
  owner: string
  workno: string
  /** Steps that stand out in the to-do list. */
  urgentSteps: readonly string[]
  /** The to-do list names the flow of each bill. */
  namesFlow: boolean
  /** Bills come from several desks and are handled project by project. */
  namesSource: boolean
  /** People are told apart by their departments. */
  namesDepartment: boolean
  /** A dispatch is given to people at once, without a form. */
  assigns: boolean
  /** A bill's form asks who takes it next. */
  asksForNext: boolean
  /** A bill tells who had it before. */
  namesFormer: boolean
  /** A bill leads to the point where it is. */
  showsPlace: boolean
  /** Its menu has the budget and the documents of the project. */
  hasBudget: boolean
  /** Meters are approved at the first survey. */
  approvesOnSite: boolean
  /** The web edition hands out work orders and asks for arrival and work. Points are in BD-09 there. */
  handlesWorkOrders: boolean
  /** The bills that were handled lead to the households that were built. */
  listsBuilt: boolean
  /** A bill's menu on the web has the households that weren't sent yet. */
  listsUnsent: boolean
  /** Its menu on the web has delays and messages by SMS. */
  hasMessages: boolean
}

const usual: WorkflowEdition = {
  owner: '户名',
  workno: '工作单号',
  urgentSteps: ['工程施工'],
  namesFlow: true,
  namesSource: false,
  namesDepartment: true,
  assigns: true,
  asksForNext: false,
  namesFormer: false,
  showsPlace: false,
  hasBudget: false,
  approvesOnSite: false,
  handlesWorkOrders: false,
  listsBuilt: false,
  listsUnsent: true,
  hasMessages: false,
}

export const workflowEdition = forEdition(usual, {
  brevalin: { namesFlow: false, approvesOnSite: true },
  brodmere: { namesSource: true, assigns: false, asksForNext: true, namesFormer: true },
  drossard: {
    owner: '业主名称',
    workno: '工程编号',
    namesDepartment: false,
    hasMessages: true,
    listsBuilt: true,
  },
  imbrel: { listsUnsent: false },
  orsella: { handlesWorkOrders: true },
  selvorn: { urgentSteps: ['工程施工', '现场施工'] },
  talquin: { showsPlace: true },
  wendrack: { hasBudget: true },
})
