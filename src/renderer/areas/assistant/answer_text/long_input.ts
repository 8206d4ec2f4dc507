import { createTextReader } from './streaming_text'

const PIECE = 12

const SECTION = `## 第 7 店的利润
1. 毛利减少 ¥11,300，见 [E-2031]。
2. 推广费多花 ¥7,480。

| 客户 | 少赚 |
|---|---|
| 合肥鑫源 | ¥5,180 |

`

/** Benchmark input: a long answer that arrives in small pieces and is parsed after each of them. */
export const longInput = {
  what: 'lines of an answer',
  async work(size: number) {
    const text = SECTION.repeat(size / 10)
    return () => {
      const read = createTextReader()
      let blocks = 0
      for (let end = PIECE; end < text.length; end += PIECE)
        blocks += read(text.slice(0, end), true).length
      return blocks
    }
  },
}
