import { chooseOne, toast } from '@/platform/dialogs'

/** Lists on the phone come with the dictionary. */
export const NO_OPTIONS = '暂无选项，请先到“数据字典下载”页面下载'

/** Lets the user pick one of several things by its name; gives nothing when he picks none. */
export async function chooseFrom<T>(
  choices: readonly T[],
  nameOf: (choice: T) => string,
  title?: string,
): Promise<T | undefined> {
  if (!choices.length) return void toast(NO_OPTIONS)
  const chosen = await chooseOne(choices.map(nameOf), title)
  return chosen === undefined ? undefined : choices[chosen]
}
