/** The maximum length of a reminder's text. All lengths are in Unicode code points. */
const VOICE_MAX_CHARS = 300
/** Longer titles are truncated. */
const TITLE_MAX = 60
/** The body is left out if fewer characters than this remain for it. */
const BODY_MIN = 10
const ELLIPSIS = '…'

function cut(text: string, limit: number): string {
  const characters = [...text]
  if (characters.length <= limit) return text
  return characters.slice(0, limit - 1).join('') + ELLIPSIS
}

/** The parts of the day, each with the hour at which it ends. */
const PARTS = [
  [5, '凌晨'],
  [9, '早上'],
  [12, '上午'],
  [13, '中午'],
  [18, '下午'],
] as const

/** Formats a time as it is spoken: "07:05" becomes "早上7点零5分". */
export function spokenClock(clock: string): string {
  const [hour = 0, minute = 0] = clock.split(':').map(Number)
  const part = PARTS.find(([end]) => hour < end)?.[1] ?? '晚上'
  const hourText = `${part}${hour % 12 || 12}点`
  if (minute === 0) return `${hourText}整`
  return `${hourText}${minute < 10 ? '零' : ''}${minute}分`
}

export interface SpokenLine {
  readonly name: string
  readonly clock: string
  readonly title: string
  readonly body: string
  readonly withBody: boolean
}

/** The parts of a reminder's text in the popup, in reading order. */
export interface SpokenParts {
  readonly who: string
  readonly time: string
  readonly title: string
  readonly body: string
}

export function speechText({ name, clock, title, body, withBody }: SpokenLine): SpokenParts {
  let charsLeft = VOICE_MAX_CHARS
  function take(text: string) {
    const piece = [...text].slice(0, charsLeft)
    charsLeft -= piece.length
    return piece.join('')
  }
  const head = {
    who: take(name === '' ? '' : `${name}，`),
    time: take(`现在是${spokenClock(clock)}，`),
    title: take(cut(title, TITLE_MAX)),
  }
  // The full stop before the body counts, too.
  charsLeft -= 1
  return {
    ...head,
    body: withBody && body !== '' && charsLeft >= BODY_MIN ? `。${cut(body, charsLeft)}` : '',
  }
}
