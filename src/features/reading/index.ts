// Begin with `profile.ts`: it names all in which reading screens differ. `session.ts` tells what happens on one.
//
// view/      what the reader sees
// actions/   what the menu, the icons and the fields do; in `own/` on one utility's screen alone
// session/   the parts of a session. `openTask.ts` holds what is known of a customer, the others do something with him:
//            fee, camera, checks, the save and what follows it, the walk through the book
// profiles/  the screens, a record each
// parts/     what a profile is put together from: fields, menu entries, changes of a customer, gates
// phone/     what a session needs of the phone: stored rows, photos, position, questions
// upload/    readings on their way to the server
// rules/     what a reading must be, told by the customer's row alone
//
// Imports go down this list.

/** What other features need of reading. */
export { colleagueOf, taskQuery, type ReadingTable, type TaskRow } from './row'
export { countFromTaken, OVERTAKEN } from './upload/colleaguesReadings'
export { readingOutbox } from './upload/readingOutbox'
export { bookScreen, readingScreen } from './readingScreen'
export { CAME_EARLY, UPLOAD_FAILED, uploadForms, type UploadForm } from './upload/sentRecord'
