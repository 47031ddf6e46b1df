/*
 * Builds the menus that the platform sends. A hand-written table of groups is turned into entries,
 * pages that have no place yet are gathered in a group of their own, and entries whose page file
 * doesn't exist are dropped. Web apps beside the app and mere rights join after that check, since
 * no page file stands behind them. menuGroups does all of this anew on each call, and mostUsed
 * picks its dozen from the same result.
 */
import { existsSync } from 'node:fs'
import type { MenuEntry, MenuGroup } from '../../src/api/unifyPlatApi'
import { nativeEntry, ownMenus } from '../../src/features/portal/menus/ownMenus'
import { pages, type PageEntry } from '../../src/pages'

/**
 * Either a finished entry from the app's own menus or a short triple that entryOf turns into one;
 * being an array is what tells them apart.
 */
type Entry = MenuEntry | [menuName: string, menuIcon: string, page: string]

/** What the app offers by itself where there is no platform. */
const ownGroups = Object.fromEntries(ownMenus(() => true).map(({ name, menus }) => [name, menus]))
/**
 * Own entries by menu name, so that the table below can place them one by one in other groups. Of
 * two entries with the same name the later one wins. A name used below must exist here: otherwise
 * the table holds undefined, and menuGroups throws when it reads menuUrl from it.
 */
const own = Object.fromEntries(
  Object.values(ownGroups)
    .flat()
    .map((entry) => [entry.menuName, entry]),
)

/**
 * The app's pages as a utility would order them for its staff: name, icon, page below "pages/". What stays empty without
 * a switch stands under the address that has it.
 */
const groups: Record<string, Entry[]> = {
  抄表管理: [
    own.数据下载,
    ['数据字典下载', 'book-download', 'data/downloadDictornary'],
    own.表册信息,
    own.抄表上传,
    ['抄表录入', 'gauge', 'business/copyMeter/copyMeterDetail'],
    ['录音', 'microphone', 'business/copyMeter/voice'],
    ['添加视频', 'video', 'business/copyMeter/video'],
    ['附近水表', 'map-pin', 'data/dnetcopy/nearbyWater'],
    ['抄表片区', 'map', 'business/bcopy/copyMeterAreaList'],
    ['抄表定位', 'gps', 'data/positionreading/positionreading'],
    ['区域查询', 'map-search', 'area/areaQuery'],
    ['票据打印机', 'printer', 'data/dnetcopy/index'],
  ],
  水表业务: [
    own.周期换表,
    ['换表待办', 'clipboard-list', 'user/waitdo'],
    own.拆表管理,
    own.停复水,
    ['停水任务', 'droplet-off', 'data/stop'],
    ['复水任务', 'droplet', 'data/recover'],
    ['水表入库', 'package-import', 'business/bmeter/warehouSing'],
    ['水表出库', 'package-export', 'business/bmeter/outStock'],
    ['水表互换', 'exchange', 'business/bmeter/displaceMeterNo'],
    ['销户拆表', 'user-off', 'data/surface'],
    ['附属设备', 'gauge', 'business/bmeter/equipmentManage'],
    ['表井管理', 'well', 'business/bmeter/lntequipmentManage'],
    ['远传日结', 'chart', 'business/bmeter/dayDataLog'],
    ['生成换表任务', 'replace', 'business/bmeter/changeMeter'],
    ['生成拆表任务', 'tool', 'business/copyMeter/generatedrossard'],
    ['生成停水任务', 'droplet-off', 'business/bmeter/stopWater'],
    ['生成复水任务', 'droplet', 'business/bmeter/openWater'],
  ],
  离线拆换表: [
    ['离线换表', 'offline', 'business/offmeter/offTableList'],
    ['换表下载', 'cloud-download', 'business/offmeter/download'],
    ['换表上传', 'cloud-upload', 'business/offmeter/uploaddata'],
    ['离线拆表', 'tool', 'business/offmetersplit/offTableList'],
    ['拆表下载', 'cloud-download', 'business/offmetersplit/download'],
    ['拆表上传', 'cloud-upload', 'business/offmetersplit/uploaddata'],
    ['拆换表数据', 'cloud-download', 'data/dnetcopy/uploadDate'],
    ['已换表列表', 'list-check', 'data/dnetcopy/pastInfoList'],
  ],
  用户服务: [
    own.用户查询,
    ['欠费查询', 'receipt', 'data/bills'],
    ['缴费清单', 'coin', 'data/pirrowesearch/paymentlist'],
    ['发起催缴', 'message', 'data/pirrowesearch/emptyFeeTask'],
    ['特殊处理', 'adjust', 'business/bcopy/specialHandle'],
    ['短信查询', 'message', 'data/dpackage/smsQuery'],
  ],
  工程与巡检: [
    own.报装任务,
    own.巡检列表,
    ['下载巡检', 'cloud-download', 'data/dcopy/downInspection'],
    ['工程上报', 'report', 'data/EnginReport'],
    ['施工日志', 'notebook', 'data/dpackage/constructionLog'],
    ['延期申请', 'clock', 'data/dpackage/delayList'],
    ['特殊审批', 'stamp', 'data/specialList'],
    ['地图标注', 'map-pin', 'data/mapmarkers/mapmarkers'],
    ['工程安装', 'world', 'webfolder/H5Engineering'],
    ['二供巡检', 'world', 'webfolder/H5InspList'],
    ['二供设备', 'world', 'webfolder/H5InspListDetail'],
  ],
  '复核与催缴 on=showTemplate,showAding,loaderFee': ownGroups.复核与催缴,
  '水表普查 on=showTemplate,censusTemplate': ownGroups.水表普查,
  '离线施工 on=isShowAgency': ownGroups.离线施工,
  业务流程: [
    ['待办任务', 'clipboard-list', 'data/datalist'],
    ['已办任务', 'list-check', 'data/finishBillList'],
    ['业务进度', 'chart', 'business/businessQuery'],
    ['流程查询', 'route', 'data/dmeter/techQuery'],
    ['数据统计', 'chart', 'data/inputItem'],
    ['网页版工单', 'world', 'webfolder/homeH5'],
    ['工单列表', 'clipboard-list', 'webfolder/workList'],
    ['热线工单列表', 'message', 'webfolder/oqWorkList'],
    ['业务办理', 'notebook', 'data/handle'],
  ],
  仓库管理: [
    own.出库管理,
    own.入库管理,
    ['入库', 'package-import', 'InventoryManagement/warehouseManagement/index'],
    ['出库', 'package-export', 'InventoryManagement/outboundManagement/index'],
    ['出库工单', 'clipboard-list', 'InventoryManagement/outboundManagement/orderList'],
  ],
  考勤与设置: [
    own.考勤打卡,
    ['签到', 'calendar', 'data/Signin/Signin'],
    ['抄表薪酬', 'wallet', 'salary/salarySheetList'],
    own.系统设置,
    ['水量计算方式', 'calculator', 'user/waterStandard'],
    ['帐户', 'user', 'user/user'],
    ['修改密码', 'lock', 'user/changePassword'],
    ['消息中心', 'bell', 'newPages/notice/index'],
  ],
}

/** Web apps beside the app, one for each way of opening them. */
const outsideApps: [menuName: string, menuIcon: string, platform: string][] = [
  ['热线工单', 'clipboard-list', 'workOrder'],
  ['二供巡检任务', 'route', 'inspection'],
  ['管网看板', 'chart', 'web'],
]

/** What the user may do on a customer's page; no page stands behind these. */
const rights = [
  ['业务办理', 'forBusiness'],
  ['水表普查', 'searchMeter'],
]

/** What the home page offers before the user has a favourite. */
const firstChoice = `数据下载 表册信息 抄表上传 周期换表 用户查询 欠费查询 离线换表 考勤打卡
  停水任务 待办任务 巡检列表 水表入库`.split(/\s+/)

/** Pages that another page opens, for a customer, a book, a photo or an address. */
const openedByOthers = [
  'InventoryManagement/warehouseManagement/detailList',
  'InventoryManagement/warehouseManagement/inStorage',
  'InventoryManagement/warehouseManagement/meterEdit',
  'InventoryManagement/warehouseManagement/record',
  'area/areaDetails',
  'area/areaUserList',
  'business/bcopy/detailArrears',
  'business/bcopy/handleDetalis',
  'business/bcopy/levyFees',
  'business/bcopy/levyFeesList',
  'business/bmeter/deviceDetail',
  'business/bmeter/enterInformation',
  'business/bmeter/feePriceChangeList',
  'business/bnetcopy/ListSubstance',
  'business/businessItem',
  'business/copyMeter/copyMeterDetailDrossard',
  'business/copyMeter/copyMeterFHDetail',
  'business/copyMeter/reviewMeterDetail',
  'business/cycleMeter/cycleDetail',
  'business/reviewMeter/copyduplicateList',
  'business/reviewMeter/copytoviewList',
  'data/census/auditcensusLists',
  'data/census/censusComplete',
  'data/census/censusDetails',
  'data/census/censusListarea',
  'data/copyMeterDetail',
  'data/copyMeterDetailVantrel',
  'data/copyMeterList',
  'data/copyMeterListBrodmere',
  'data/copyMeterListFerrant',
  'data/dataDetail',
  'data/dataDetailH5',
  'data/dcopy/EnginReport',
  'data/dcopy/Fvmapinteraction',
  'data/dcopy/copyMeterDetailBrodmere',
  'data/dcopy/copyMeterDetailDanvick',
  'data/dcopy/copyMeterDetailDudeduvedu',
  'data/dcopy/copyMeterDetailFerrant',
  'data/dcopy/copyMeterDetailGandrevik',
  'data/dcopy/copyMeterDetailKorvel',
  'data/dcopy/copyMeterDetailLantero',
  'data/dcopy/copyMeterDetailMostrel',
  'data/dcopy/copyMeterDetailMyrthal',
  'data/dcopy/copyMeterDetailNembra',
  'data/dcopy/copyMeterDetailOrsella',
  'data/dcopy/copyMeterDetailPirrowe',
  'data/dcopy/copyMeterDetailQuarnis',
  'data/dcopy/copyMeterDetailSorveth',
  'data/dcopy/copyMeterDetailTalquin',
  'data/dcopy/copyMeterDetailUlvasso',
  'data/dcopy/copyMeterDetailWendrack',
  'data/dcopy/sugInspecTion',
  'data/dealForm',
  'data/details',
  'data/detailsDrossard',
  'data/dmeter/approval',
  'data/dmeter/approvalList',
  'data/dmeter/checkMsg',
  'data/dmeter/checkMsgList',
  'data/dmeter/constructionMsg',
  'data/dmeter/constructionMsgList',
  'data/dmeter/construtionCompany',
  'data/dmeter/construtionCompanyList',
  'data/dmeter/modifyContact',
  'data/dmeter/surveyInformation',
  'data/dmeter/surveyInformationList',
  'data/dmeter/waterRecords',
  'data/dnetcopy/SearchCopyUserList',
  'data/dpackage/checkListDate',
  'data/dpackage/constructionList',
  'data/dpackage/constructionList_Substance',
  'data/dpackage/constructionLog_Substance',
  'data/dpackage/delayApply',
  'data/dpackage/doneConstruction',
  'data/dpackage/shortMessageTemplate',
  'data/dpackage/showLastPhoto',
  'data/dpackage/specialApply',
  'data/dpackage/specialTreatment',
  'data/handOut',
  'data/handleForm',
  'data/imgUpload',
  'data/meterDetail/index',
  'data/photoView',
  'data/pirrowesearch/pirrowedetails',
  'data/pirrowesearch/quarnisSearch',
  'data/print/userPrintDetail',
  'data/projectbudget',
  'data/recoverDetails',
  'data/specialDetail',
  'data/stopDetails',
  'data/waterMeterModify',
  'data/waterMeterModifyWendrack',
  'newPages/extralText/extralText',
  'newPages/newSearch/index',
  'salary/salaryUserList',
  'user/login',
  'user/maphrid',
  'webfolder/H5EgWorkerOrder',
  'webfolder/H5secondarySupply',
  'webfolder/dealFormH5',
  'webfolder/delayApply',
  'webfolder/detailsH5',
  'webfolder/externalChain',
  'webfolder/handOut',
  'webfolder/oqhandOut',
  'webfolder/webView',
  'webfolder/workOrder',
]

/** Nothing leads to these, and they have nothing to tell. */
const idle = ['data/orderex', 'newPages/components/empty/empty', 'webfolder/showFile']

/** The menu grows with the app: an entry is offered once its page exists. */
const exists = (path: string) => existsSync(`src${path}.vue`)

/**
 * Returns the groups in the order of the table, then the leftovers, the outside apps and the
 * rights. The keys of the table go out as group names exactly as written, with any " on=" part.
 * The parameter is the address under which the outside apps live; it must end in a slash, because
 * outsideEntry appends the name directly.
 */
export function menuGroups(outside: string): MenuGroup[] {
  const grouped = Object.entries(groups).map(([name, entries]) => ({
    name,
    menus: entries.map(entryOf),
  }))
  // Collects the path of each page that is accounted for: those in the table, and those that are
  // deliberately not offered. Paths are compared as whole strings, so a page listed under a
  // slightly different path would turn up among the leftovers. Pages marked as tabs are left out
  // of the leftovers even when they aren't listed here.
  const placed = [
    ...grouped.flatMap(({ menus }) => menus.map(({ menuUrl }) => pageOf(menuUrl))),
    ...[...openedByOthers, ...idle].map((page) => `/pages/${page}`),
  ]
  // A new page stands here until it has a place.
  const others = pages.filter(({ path, tab }) => !tab && !placed.includes(path))
  // The order of these steps matters. The file check covers the table and the leftovers only:
  // "/pages/data/stop" stays if "src/pages/data/stop.vue" exists, seen from the working directory.
  // Outside apps and rights are added afterwards, as the check would throw them out. The last
  // filter removes groups left without entries, such as the leftovers once every page has its
  // place.
  return [
    ...grouped,
    {
      name: '其他',
      menus: others.map(otherEntry),
    },
  ]
    .map(({ name, menus }) => ({ name, menus: menus.filter((one) => exists(pageOf(one.menuUrl))) }))
    .concat({ name: '外部应用', menus: outsideApps.map((app) => outsideEntry(app, outside)) })
    .concat({ name: '权限', menus: rights.map(([name, word]) => nativeEntry(name, '', word)) })
    .filter(({ menus }) => menus.length)
}

/**
 * Puts the first choices in front and fills up with the other entries, to twelve at most.
 */
export function mostUsed(outside: string) {
  const all = menuGroups(outside).flatMap(({ menus }) => menus)
  // The chosen entries keep the order of the menus, not that of firstChoice: 停水任务 comes before
  // 用户查询 because its group stands earlier in the table. A name whose entry was dropped is simply
  // skipped.
  const chosen = all.filter(({ menuName }) => firstChoice.includes(menuName))
  // The chosen entries occur in both lists as the same objects, so the Set keeps just the first
  // occurrence. Copies made on the way would show up twice. The rest matters only when fewer than
  // twelve were chosen.
  return [...new Set([...chosen, ...all])].slice(0, 12)
}

/**
 * ['停水任务', 'droplet-off', 'data/stop'] gets the path "/pages/data/stop"; an entry of the app's own
 * is passed on as it is.
 */
const entryOf = (one: Entry): MenuEntry =>
  Array.isArray(one) ? nativeEntry(one[0], one[1], `/pages/${one[2]}`) : one

/** Pages of the web edition share their titles with those of the app. */
function otherEntry({ path, title }: PageEntry) {
  // A blank title falls back to the last part of the path, so an untitled "/pages/data/handOut" is
  // offered as handOut.
  const name = title.trim() || path.split('/').at(-1)!
  return nativeEntry(path.endsWith('H5') ? `${name}H5` : name, 'other', path)
}

/**
 * Made without nativeEntry, because its menuUrl is a full web address and not a page path.
 */
function outsideEntry(
  [menuName, icon, platform]: (typeof outsideApps)[number],
  outside: string,
): MenuEntry {
  // The menu name is the last step of the path and has to be encoded, being Chinese text; the way
  // of opening follows in the query, as in "?platform=inspection" for 二供巡检任务.
  const menuUrl = `${outside}${encodeURIComponent(menuName)}?platform=${platform}`
  return { menuName, menuIcon: `icon-${icon}`, menuUrl }
}

/**
 * Cuts off the query, so "/pages/data/stop?a=1" gives "/pages/data/stop"; an address without one
 * comes back whole. Both the search for leftovers and the file check need the bare path.
 */
const pageOf = (menuUrl: string) => menuUrl.split('?')[0]
