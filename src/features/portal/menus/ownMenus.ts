import type { MenuEntry, MenuGroup } from '@/api/unifyPlatApi'
import type { AreaSwitch } from '@/config/tenants'

/** Name, icon, page below "pages/", and the switches without which that page stays empty. */
type Own = [menuName: string, menuIcon: string, page: string, ...needs: AreaSwitch[]]

const groups: Record<string, Own[]> = {
  抄表: [
    ['数据下载', 'cloud-download', 'data/dataExtract'],
    ['表册信息', 'book', 'data/copyMeterInformation'],
    ['抄表上传', 'cloud-upload', 'data/dataUpload'],
  ],
  用户: [['用户查询', 'user-search', 'data/usernoQuery']],
  任务: [
    ['任务列表', 'clipboard-list', 'data/datalist'],
    ['周期换表', 'replace', 'data/tableChange'],
    ['拆表管理', 'tool', 'data/tableDismantling'],
    ['停复水', 'droplet-half', 'data/tableStop'],
    ['报装任务', 'clipboard-list', 'data/packageList'],
    ['巡检列表', 'route', 'data/dcopy/inspectionList'],
    ['出库管理', 'transfer-out', 'InventoryManagement/index/index'],
    ['入库管理', 'transfer-in', 'InventoryManagement/index/index?type=1'],
  ],
  复核与催缴: [
    ['复核信息', 'file-check', 'business/reviewMeter/copytoreview', 'showTemplate'],
    ['复抄信息', 'reload', 'business/reviewMeter/copyduplicate', 'showTemplate', 'showAding'],
    ['催费表册', 'receipt', 'business/bcopy/levyFeesInformation', 'showTemplate', 'loaderFee'],
    ['催缴信息', 'receipt', 'business/bcopy/copyMeterlevyFeesList', 'showTemplate', 'loaderFee'],
  ],
  水表普查: [
    ['普查待办', 'home-search', 'data/census/censusList', 'showTemplate', 'censusTemplate'],
    ['审核待办', 'file-check', 'data/census/auditcensusList', 'showTemplate', 'censusTemplate'],
    ['普查上传', 'cloud-upload', 'data/census/censusListupload', 'showTemplate', 'censusTemplate'],
    ['有表无户新建', 'home-plus', 'data/census/censusTableno', 'showTemplate', 'censusTemplate'],
    ['有表无户查询', 'home-search', 'data/census/querytableuser', 'showTemplate', 'censusTemplate'],
  ],
  离线施工: [
    ['离线施工', 'hammer', 'business/bnetcopy/construList', 'isShowAgency'],
    ['上传报装数据', 'cloud-upload', 'business/bnetcopy/uploadDate', 'isShowAgency'],
  ],
  其他: [
    ['考勤打卡', 'clock-in', 'data/Signin/sign'],
    ['系统设置', 'settings', 'user/systemSetting'],
  ],
}

/** An entry for a page of the app, as the platform writes it. */
export const nativeEntry = (menuName: string, icon: string, path: string): MenuEntry => ({
  menuName,
  menuIcon: `icon-${icon}`,
  menuUrl: `${path}${path.includes('?') ? '&' : '?'}platform=app`,
})

/** The menus of a utility that has no platform to give them. */
export function ownMenus(isOn: (name: AreaSwitch) => boolean): MenuGroup[] {
  return Object.entries(groups)
    .map(([name, entries]) => ({
      name,
      menus: entries
        .filter(([, , , ...needs]) => needs.every(isOn))
        .map(([menuName, icon, page]) => nativeEntry(menuName, icon, `/pages/${page}`)),
    }))
    .filter(({ menus }) => menus.length)
}
