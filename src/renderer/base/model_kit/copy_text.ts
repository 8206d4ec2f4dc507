import { toast } from '../toasts'
import type { ShowToast } from '../toasts'

export interface CopyTexts {
  readonly done: string
  readonly none?: string
  readonly refused?: string
}

export interface CopyDeps {
  readonly write: (text: string) => Promise<void>
  readonly toast: Pick<ShowToast, 'info' | 'success' | 'error'>
}

const PAGE: CopyDeps = { write: (text) => navigator.clipboard.writeText(text), toast }

/**
 * Copies a text to the clipboard and shows a toast with the result. Resolves to whether it was
 * copied.
 */
export async function copyText(
  text: string,
  { done, none = '没有可复制的文字', refused = '复制没有成功，请手动选中文字' }: CopyTexts,
  { write, toast }: CopyDeps = PAGE,
): Promise<boolean> {
  if (!text.trim()) {
    toast.info(none)
    return false
  }
  try {
    await write(text)
  } catch {
    toast.error(refused)
    return false
  }
  toast.success(done)
  return true
}
