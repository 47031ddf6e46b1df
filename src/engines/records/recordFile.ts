/** Something that was handed in with a record: a picture or a document. */
export interface RecordFile {
  name: string
  /** Its address on a server or its path on the phone. */
  address: string
}
