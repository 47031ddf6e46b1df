import { uploadChgMeterInfo } from '@/api/meterTasks'
import { dictionary, optionsOf, workflowDictionary } from '@/common/dictionary'
import { currentPoint } from '@/common/position'
import { text } from '@/common/stored'
import { showTimeYMD1 } from '@/common/util'
import { forEdition } from '@/config/forEdition'
import { ask, codes, type Field, type Form } from '@/engines/forms'
import { businessPhotos, type Photo, type PhotoSettings } from '@/engines/photos'
import { accepted } from '@/http/mis'
import { navigation } from '@/platform/navigation'
import { isBelow, optionNamed } from '../supply/reports'
import { changeFields, needed, remarkField, type ChangedMeter } from './changeFields'
import { openMeterTask } from './hub'
import { shownRemark } from './kept/works'

const CAPTION = '换表方式'

/** Some utilities read their meters from afar, by a number that the new meter has. */
const edition = forEdition<{
  remote: boolean
  photos: Pick<PhotoSettings, 'max' | 'whenFull' | 'fullText'>
}>(
  { remote: false, photos: { max: 9, whenFull: 'clear and pick' } },
  { korvel: { remote: true, photos: { max: 2, fullText: '照片最多只能上传两张' } } },
)

interface Report extends ChangedMeter {
  remoteNo: string
  photoFile: Photo[]
}

const remoteNumber: Field<Report> = { kind: 'text', name: 'remoteNo', label: '远传编号：' }

/** A meter that was changed, told to the server at once. */
export function changeReport(): Form<Report> | undefined {
  const task = openMeterTask()
  if (!task) return undefined
  const { id, clientId, oldMeterNo, caliber } = task
  const point = currentPoint()
  return {
    id: `meter change ${id}`,
    customer: task,
    values: {
      way: optionNamed(optionsOf(dictionary.caption(CAPTION)), '换新表'),
      date: showTimeYMD1(),
      newMeterNo: '',
      oldTo: '',
      newTo: '0',
      remark: shownRemark(task.remark),
      remoteNo: '',
      photoFile: [],
    },
    fields: [
      ...changeFields(task, () => optionsOf(workflowDictionary.caption(CAPTION))),
      { kind: 'line', label: '上期行至：', text: () => text(task.oldTo), narrow: true },
      ...(edition.remote ? [remoteNumber] : []),
      {
        kind: 'photos',
        name: 'photoFile',
        label: '施工图片：',
        album: businessPhotos(text(clientId)),
        perPick: 1,
        ...edition.photos,
        opensCard: true,
      },
      remarkField,
    ],
    actions: [
      {
        text: '提交',
        before: [
          needed.way,
          needed.date,
          needed.newMeterNo,
          { at: 'oldTo', text: '请填写拆表表底度 ' },
          {
            at: 'oldTo',
            text: '拆表底度不能小于上期行至',
            wrong: ({ oldTo }) => isBelow(oldTo, task.oldTo),
          },
          needed.newTo,
          { at: 'photoFile', text: '请拍照片，最少1张' },
          ask(),
        ],
        async run(answers) {
          const { way, date, remoteNo, ...change } = codes(answers)
          const { msg } = await accepted(
            uploadChgMeterInfo({
              id,
              clientId,
              oldMeterNo,
              caliber,
              factory: '',
              meterType: '',
              model: '',
              ...change,
              chType: way,
              chDate: date,
              gpspoint: await point,
              remoteNo: edition.remote ? remoteNo : undefined,
            }),
          )
          return text(msg)
        },
        // Past the customer's page, to the list.
        after: () => navigation.back(2),
      },
    ],
  }
}
