/** The kinds that the web edition's pages and the meter lists work with. */
export const basicKinds =
  `clerktype cbtype tsyy waterstatus factory model metertype caliber maintaintype watertype
  accounttype cailberstate meterstate putmeterway otherproblen surveymeter watertypez inttype outtype storeid
  rtableway changetabletype tableclerk cardstatus copyuser feespecialtype`.split(/\s+/)

type Word<Line extends string> = Line extends `${infer First} ${infer Rest}`
  ? First | Word<Rest>
  : Line

const words = <const Lines extends string[]>(...lines: Lines) =>
  lines.join(' ').split(' ') as Word<Lines[number]>[]

/** Every kind that the app works with, as the server's list has them: one stands in it twice. */
export const allKinds = words(
  'sfdj cardlocation checkManner waterstatusgc installmode ysxz startcopyrange copyrange',
  'clerktype cbtype tsyy waterstatus factory model metertype caliber maintaintype watertype accounttype',
  'cailberstate meterstate putmeterway otherproblen surveymeter watertypez inttype outtype storeid rtableway',
  'changetabletype tableclerk cardstatus feespecialtype changetablemodel rtableway1 stopwateruser wellstatus',
  'copyarea userstate userstatus cardtype yesno2 changetablemodel gwmaintaintype matermaintaintype hang_method',
  'metercondition calibercondition runcondition secondflate ifelse calcreson tranmode copyuser valueMold',
  'linkWay valueList valueState valuepitMold verifiertype violationswater waterqualityproblem waterpressure',
  'totalbrake pushovervalve meterwelltype sealstate meterwellcondition partitionname2 partitionname1',
  'partitionname3 sbxz credtype',
)

export type DictionaryKind = (typeof allKinds)[number]
