/** Photos on the phone: taken, kept, listed, sent and deleted in one place for the whole app. */
export {
  listBillPhotos,
  listUnsentBillPhotos,
  recordBillPhoto,
  takeBillPhotoAway,
  type PhotographedBill,
} from './billPhotos'
export {
  findTasksOfPhotos,
  isPhotoOf,
  ofCustomer,
  ofTask,
  photographed,
  photosFollow,
  releasePhotos,
  type Photographed,
} from './belonging'
export { clearNameless, clearSaved, DAMAGED_FOLDER } from './clearSaved'
export {
  deletePhotos,
  forgetPhotosWithoutTask,
  forgetSentPhotos,
  PHOTO_NEEDED,
  PHOTO_NOT_DELETED,
  takePhotoAway,
  type Removal,
} from './deletePhotos'
export { keepPicture } from './keepPicture'
export { media, type PhotoKind } from './photoKinds'
export { withoutLostPhotos } from './lostPhotos'
export { inspectionPath, newInspectionPath, newPhotoName, photoPath, savedPath } from './photoName'
export {
  deleteOwnPhotos,
  findPhotoTask,
  isNeededPhoto,
  isOwnPhoto,
  keepsPhotos,
  photoTable,
  type PhotoTask,
} from './photoTask'
export { pictureAddress, releasePicture, showPictures } from './pictures'
export { deleteRecording, findRecording, saveRecording, type RecordingType } from './recordings'
export type { PhotoOwner, PhotoRecord } from './record'
export {
  accountOf,
  accountsOf,
  countPhotos,
  listPhotos,
  PHOTO_NOT_SAVED,
  recordPhoto,
  savePhoto,
  type PhotoCounts,
  type PhotoFilter,
} from './store'
export { drawWatermark, type PhotographedMeter } from './watermark'
