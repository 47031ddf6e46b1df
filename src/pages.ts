import type { Component } from 'vue'

/** Every screen of the app by its path, with the title of its window. Only these can be opened. */
const titles: Record<string, Record<string, string>> = {
  'pages/newPages/': {
    'home/index': '首页-BrenholtVelmora服务平台',
    'business/index': '工作台',
    'unfinished/index': '待办',
    'mine/index': '我的',
    'newSearch/index': '搜索',
    'notice/index': '消息',
    'components/empty/empty': '暂无数据',
    'extralText/extralText': '二维码内容',
  },
  'pages/area/': {
    areaQuery: '区域查询',
    areaDetails: '区域详情',
    areaUserList: '用户列表 ',
  },
  'pages/business/': {
    businessItem: '表单组件',
    businessQuery: '业务进度查询',
    accessory: '附件管理',
  },
  'pages/business/bcopy/': {
    levyFeesInformation: '催费表册',
    levyFeesList: '催费列表',
    copyMeterlevyFeesList: '催缴信息',
    levyFees: '催费详情',
    detailArrears: '催费欠费明细',
    copyMeterAreaList: '抄表所属片区',
    specialHandle: '特殊处理菜单',
    handleDetalis: '特殊处理详情及修改提交',
  },
  'pages/business/bmeter/': {
    outStock: '水表出库',
    displaceMeterNo: '水表互换',
    warehouSing: '水表入库',
    feePriceChangeList: '修改密码',
    equipmentManage: '附属设备管理',
    deviceDetail: '附属设备管理详情',
    enterInformation: '设备管理信息录入提交页',
    lntequipmentManage: '表井管理',
    lntdeviceDetail: '表井管理详情',
    lntenterInformation: '表井管理信息录入提交页',
    changeMeter: '生成换表任务',
    dayDataLog: '远传表日结明细',
    stopWater: '生成停水任务',
    openWater: '生成复水任务',
  },
  'pages/business/bnetcopy/': {
    uploadDate: '上传报装数据',
    imageUpload: '上传报装图片查看',
    construList: '已离线提交施工列表',
    ListSubstance: '已提交施工回填',
  },
  'pages/business/copyMeter/': {
    copyMeterFHDetail: '复核抄表详情',
    generatedrossard: '生成拆表任务',
    copyMeterDetail: '抄表详情2',
    copyMeterDetailDrossard: '抄表详情Drossard',
    reviewMeterDetail: '复抄复核详情',
    voice: '录音文件',
    video: '录视频',
  },
  'pages/business/cycleMeter/': {
    cycleDetail: '周期检录入详情',
  },
  'pages/business/offmeter/': {
    offTableList: '离线换表',
    download: '离线换表下载',
    uploaddata: '离线换表上传',
    userInfoDetail: '离线详情',
  },
  'pages/business/offmetersplit/': {
    offTableList: '离线拆表',
    download: '离线拆表下载',
    uploaddata: '离线拆表上传',
    userInfoDetail: '离线拆表详情',
  },
  'pages/business/reviewMeter/': {
    copytoreview: '复核信息',
    copytoviewList: '复核列表',
    copyduplicate: '复抄信息',
    copyduplicateList: '复抄列表',
  },
  'pages/data/': {
    datalist: '任务列表',
    inputItem: '输入框列表',
    orderex: '输入框列表',
    usernoQuery: '用户查询',
    bills: '欠费查询',
    usernoQueryH5: '用户查询',
    details: '用户详情',
    detailsDrossard: 'Drossard用户详情',
    waterMeterModify: '水表普查',
    waterMeterModifyWendrack: '水表普查',
    tableDismantling: '拆表管理',
    tableStop: '停复水',
    stop: '停水任务',
    stopDetails: '停水任务详情',
    recoverDetails: '复水任务详情',
    recover: '复水任务',
    surface: '销户拆表',
    inforMation: '拆表详情',
    newInfor: '信息录入',
    downloadDictornary: '数据字典下载',
    downloadDictornaryH5: '数据字典下载',
    dataDetail: '数据详情',
    dataDetailH5: '数据详情',
    dealForm: '录入信息',
    handle: '业务办理',
    handleForm: '业务办理表单',
    handOut: '单据转发',
    finishBillList: '已办任务',
    tableChange: '周期换表',
    userInfoDetail: '换表详情',
    userInfo: '用户信息',
    dataExtract: '数据下载',
    dataUpload: '抄表上传',
    EnginReport: '工程上报',
    copyMeterInformation: '表册信息',
    copyMeterList: '抄表任务',
    copyMeterListBrodmere: 'Brodmere抄表任务',
    copyMeterListFerrant: 'Ferrant抄表任务',
    copyMeterDetail: '抄表详情',
    copyMeterDetailVantrel: '抄表详情Vantrel',
    photoView: '图片查看',
    imgUpload: '图片上传',
    packageList: '报装任务',
    specialList: '特殊审批列表',
    specialDetail: '特殊审批详情',
    projectbudget: '工程资料',
  },
  'pages/data/census/': {
    censusList: '普查待办',
    auditcensusList: '审核待办',
    censusListupload: '普查上传',
    censusTableno: '有表无户新建',
    auditcensusLists: '普查列表',
    censusComplete: '已普查详情',
    censusDetails: '普查详情',
    censusListarea: '普查列表',
    querytableuser: '有表无户查询',
  },
  'pages/data/dcopy/': {
    copyMeterDetailKorvel: '抄表详情Korvel',
    copyMeterDetailLantero: '抄表详情Lantero',
    copyMeterDetailDanvick: '抄表详情Danvick',
    copyMeterDetailOrsella: '抄表详情Orsella',
    copyMeterDetailQuarnis: '抄表详情Quarnis',
    copyMeterDetailDudeduvedu: '抄表详情Halvenor水务',
    copyMeterDetailMostrel: '抄表详情Mostrel',
    copyMeterDetailUlvasso: '抄表详情Ulvasso',
    copyMeterDetailGandrevik: '抄表详情Gandrevik',
    copyMeterDetailSorveth: '抄表详情Sorveth',
    copyMeterDetailNembra: '抄表详情Nembra',
    copyMeterDetailPirrowe: '抄表详情Pirrowe',
    copyMeterDetailTalquin: '抄表详情Talquin',
    copyMeterDetailFerrant: '抄表详情Ferrant',
    Fvmapinteraction: '抄表详情Ferrant地图交互',
    copyMeterDetailBrodmere: '抄表详情Brodmere',
    copyMeterDetailWendrack: '抄表详情Wendrack',
    copyMeterDetailMyrthal: '抄表详情Myrthal',
    downInspection: '下载巡检',
    inspectionList: '巡检列表',
    sugInspecTion: '巡检详情',
    EnginReport: '巡检工程上报',
  },
  'pages/data/dmeter/': {
    techQuery: '流程查询',
    modifyContact: '用户详情修改联系方式',
    surveyInformation: '查勘信息',
    approval: '批表消息',
    surveyInformationList: '查勘信息列表',
    approvalList: '批表消息列表',
    checkMsg: '验收信息',
    constructionMsg: '施工信息',
    construtionCompany: '施工单位信息',
    checkMsgList: '验收信息列表',
    constructionMsgList: '施工信息列表',
    construtionCompanyList: '施工单位信息列表',
    waterRecords: '普查记录',
  },
  'pages/data/dnetcopy/': {
    InfoDetail: '离线换表详情',
    pastInfoList: '离线已换表列表',
    SearchCopyUserList: '离线已换表列表',
    pastInfoDetail: '离线已换表详情',
    uploadDate: '下载拆换表数据',
    index: '打开蓝牙功能',
    nearbyWater: '附近水表',
    nfcWrite: 'nfc写入数据',
  },
  'pages/data/dpackage/': {
    constructionList: '施工列表',
    constructionLog: '施工日志',
    constructionList_Substance: '施工列表详情',
    constructionLog_Substance: '施工日志详情',
    checkListDate: '验表列表详情',
    doneConstruction: '报装施工已完成详情',
    specialTreatment: '特殊处理',
    delayList: '申请延期列表',
    delayApply: '延期申请',
    specialApply: '特殊审批',
    showLastPhoto: '上期照片',
    shortMessageTemplate: '短信模板',
    smsQuery: '短信查询',
  },
  'pages/data/mapmarkers/': {
    mapmarkers: '地图标注',
  },
  'pages/data/meterDetail/': {
    index: '抄表详情',
  },
  'pages/data/meterDetail/waterPriceChange/': {
    waterPriceChange: '水价变更',
  },
  'pages/data/pirrowesearch/': {
    paymentlist: '用户缴费清单查询',
    emptyFeeTask: '无任务发起催缴',
    pirrowedetails: 'Pirrowe用户详情',
    quarnisSearch: '用户查询',
  },
  'pages/data/positionreading/': {
    positionreading: '抄表定位',
  },
  'pages/data/print/': {
    userPrintDetail: '打印预览',
  },
  'pages/data/Signin/': {
    Signin: '签到',
    sign: '考勤打卡',
  },
  'pages/data/watersupply/': {
    waterstop: '停水',
    atterwater: '复水',
  },
  'pages/home/': {
    search: '搜索',
    video: '视屏',
  },
  'pages/InventoryManagement/': {
    'warehouseManagement/index': '入库',
    'outboundManagement/index': '出库',
    'outboundManagement/orderList': '工单列表',
    'index/index': '仓库管理',
    'warehouseManagement/inStorage': '出入库确认',
    'warehouseManagement/meterEdit': '修改口径',
    'warehouseManagement/record': '出入库记录',
    'warehouseManagement/detailList': '水表清单',
  },
  'pages/salary/': {
    salaryUserList: '薪酬用户列表',
    salarySheetList: '薪酬表册列表',
  },
  'pages/user/': {
    user: '我的-BrenholtVelmora服务平台',
    login: '登陆',
    pwd: '找回密码',
    setting: '系统参数设置',
    waitdo: '待办任务',
    maphrid: '位置点',
    dictornary: '数据字典',
    systemSetting: '系统设置',
    changePassword: '修改密码',
    waterStandard: '水量计算方式配置',
  },
  'pages/webfolder/': {
    dealFormH5: '录入信息',
    homeH5: '首页',
    workList: '工单列表',
    oqWorkList: '工单列表',
    delayApply: '延期申请',
    workOrder: '工单详情',
    detailsH5: '工单详情',
    showFile: 'file',
    H5Engineering: '工程安装',
    H5InspList: 'H5交互列表',
    H5InspListDetail: 'H5交互列表详情',
    H5secondarySupply: '二供H5交互',
    H5EgWorkerOrder: '工单',
    handOut: '单据转发',
    oqhandOut: '派发',
    externalChain: '网页',
    webView: '网页',
  },
}

export interface PageEntry {
  /** With a leading "/", as every navigation names it. */
  path: string
  title: string
  tab: boolean
}

export interface Tab {
  path: string
  text: string
}

/** The tab bar, in its order. */
export const tabs: readonly Tab[] = [
  { path: '/pages/newPages/home/index', text: '首页' },
  { path: '/pages/newPages/business/index', text: '工作台' },
  { path: '/pages/newPages/unfinished/index', text: '待办' },
  { path: '/pages/newPages/mine/index', text: '我的' },
]

export const entryPage = tabs[0].path

/** The first page of those who have no login of the app. */
export const homeOf = (path: string): string | undefined =>
  path.startsWith('/pages/webfolder/') ? '/pages/webfolder/homeH5' : undefined

export const pages: readonly PageEntry[] = Object.entries(titles).flatMap(([folder, entries]) =>
  Object.entries(entries).map(([name, title]) => {
    const path = `/${folder}${name}`
    return { path, title, tab: tabs.some((tab) => tab.path === path) }
  }),
)

const files = import.meta.glob<Component>('./pages/**/*.vue', { import: 'default' })

/** What loads the page's file, or undefined while the page has none. */
export function pageFile(path: string): (() => Promise<Component>) | undefined {
  return files[`.${path}.vue`]
}
