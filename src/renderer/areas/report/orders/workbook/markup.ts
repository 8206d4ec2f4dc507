/** A small XML reader, sufficient for workbooks. */
import { lookup } from '../../../../../core/tools/readers'

/** The longest element that is accepted, in characters. */
const ELEMENT_MAX = 1_000_000

/**
 * Calls `take` with the attributes and the content of each element called `name`. The text may
 * arrive in pieces. Elements of the same name must not be nested.
 */
export async function eachElement(
  texts: AsyncIterable<string>,
  name: string,
  take: (attributes: string, content: string) => void,
) {
  const element = new RegExp(`<${name}(?:\\s([^>]*?))?(?:/>|>([^]*?)</${name}>)`, 'g')
  const openingTag = new RegExp(`<${name}[\\s/>]`)
  let rest = ''
  for await (const piece of texts) {
    const text = rest + piece
    let end = 0
    for (const found of text.matchAll(element)) {
      take(found[1] ?? '', found[2] ?? '')
      end = found.index + found[0].length
    }
    rest = text.slice(end)
    const next = rest.search(openingTag)
    rest = rest.slice(next >= 0 ? next : Math.max(0, rest.lastIndexOf('<')))
    if (rest.length > ELEMENT_MAX)
      throw new RangeError('an XML element is too long or never closed')
  }
}

const SIGNS: Readonly<Record<string, string>> = { amp: '&', lt: '<', gt: '>', quot: '"', apos: "'" }

function signOf(written: string, name: string): string {
  if (!name.startsWith('#')) return lookup(SIGNS, name.toLowerCase()) ?? written
  const isHex = /^#x/i.test(name)
  return String.fromCodePoint(parseInt(name.slice(isHex ? 2 : 1), isHex ? 16 : 10))
}

export const plainText = (xml: string): string =>
  xml.replace(/&(#x[0-9a-f]+|#\d+|[a-z]+);/gi, signOf)

/** The joined text of all <t> elements. */
export const runsText = (xml: string): string =>
  plainText(Array.from(xml.matchAll(/<t(?:\s[^>]*)?>([^]*?)<\/t>/g), ([, run]) => run).join(''))
