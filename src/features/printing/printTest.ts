import { gbk } from './gbk'
import { printer } from './printer'

const frame = '*********水费打印通知单*********'
const trees = ['葡萄树，苹果树，梨树，杏树，', ' 枣树，芒果树，橘子树，桃树 ']
const text = [frame, ...trees, frame, '', ''].join('\r\n')

/** A few lines that show whether the printer reads Chinese. */
export const printTest = () => printer.write([Uint8Array.from(gbk(text))])
