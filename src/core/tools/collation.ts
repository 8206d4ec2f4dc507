const collator = new Intl.Collator('zh-CN')

/** Sort order of Chinese names: by pinyin. */
export const compareChinese = (a: string, b: string): number => collator.compare(a, b)

const numbered = new Intl.Collator('zh-CN', { numeric: true })

/** Like `compareChinese`, but compares digits as numbers: 第 2 行 before 第 10 行. */
export const compareNumbered = (a: string, b: string): number => numbered.compare(a, b)

/** Sort order of codes, days and times: by character code. */
export const compareTexts = (a: string, b: string): number => (a < b ? -1 : a > b ? 1 : 0)
