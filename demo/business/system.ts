import { Router } from 'express'
import { mis } from '../strict'

const agreement = `用户协议与隐私政策

一、本应用供供水企业的外勤人员使用。登录后，您的工号、姓名和手机号码用于识别身份。
二、抄表、巡检和签到时，应用会记录您所在的位置，仅用于核对工作地点。
三、您拍摄的水表照片随抄表数据一同上传，由供水企业保存。
四、未上传的数据保存在您的手机中，退出登录后仍会保留，直到上传成功。
五、如需更正或删除个人信息，请联系所在单位的信息中心。`

/** The app's newest version and the agreement. */
const router = Router()
export default router

router.post(
  '/system/getUniAppVersion',
  // The size of a newer package; 0: the asking app is the newest.
  mis(() => 0, { encoding: 'json', fields: { appid: 'filled', version: 'filled' } }),
)
router.post(
  '/system/readTxtFile',
  mis(() => agreement, { encoding: 'json', access: 'anyone', fields: { type: 'number' } }),
)
