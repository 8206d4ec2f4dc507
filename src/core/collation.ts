const collator = new Intl.Collator('zh-CN')

/** The order in which Chinese readers expect names. */
export const compareChinese = (a: string, b: string): number => collator.compare(a, b)
