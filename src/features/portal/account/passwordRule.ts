interface Rule {
  obeys(password: string): boolean
  text: string
}

const mixed = /^(?=.*[A-Z])(?=.*[a-z])(?=.*\d)[A-Za-z\d]+$/
const withSpecial = /^(?=.*[A-Z])(?=.*[a-z])(?=.*\d)(?=.*[!@#$%^&*?])\S+$/

const rule = (from: number, to: number, form: RegExp, text: string): Rule => ({
  obeys: (password) => password.length >= from && password.length <= to && form.test(password),
  text,
})

/** How strong a new password must be, by the level that the platform asks for. */
const rules = new Map([
  ['1', rule(6, 10, mixed, '请输入6-10位大小写字母加数字')],
  ['2', rule(8, 16, mixed, '请输入8-16位大小写字母加数字')],
  ['3', rule(8, 16, withSpecial, '请输入8-16位大小写字母加数字、特殊字符')],
])

/** The rule of a level; an unknown one asks for what is usual. */
export const passwordRule = (level: string): Rule => rules.get(level) ?? rules.get('2')!
