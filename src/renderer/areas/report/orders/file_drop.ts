/*
 * Listens on the whole document while the component is mounted, passes dropped files to `take`,
 * and returns a ref that tells whether files are being dragged over the window.
 */
import { onMounted, onUnmounted, ref } from 'vue'

const holdsFiles = ({ dataTransfer }: DragEvent) => dataTransfer?.types.includes('Files') ?? false

/** Accepts files that are dropped anywhere in the window while the screen is open. */
export function useFileDrop(isDisabled: () => boolean, take: (files: readonly File[]) => void) {
  const isOver = ref(false)

  function onOver(event: DragEvent) {
    if (!holdsFiles(event) || !event.dataTransfer) return
    // Browsers allow a drop only if `dragover` is cancelled.
    event.preventDefault()
    event.dataTransfer.dropEffect = isDisabled() ? 'none' : 'copy'
    isOver.value = !isDisabled()
  }
  function onLeave({ relatedTarget }: DragEvent) {
    // `dragleave` also fires between elements inside the page; `relatedTarget` is null when the
    // pointer leaves the window.
    if (relatedTarget === null) isOver.value = false
  }
  function onDrop(event: DragEvent) {
    isOver.value = false
    if (!holdsFiles(event)) return
    // Cancelled even when disabled, or the browser would open the file in place of the app.
    event.preventDefault()
    if (!isDisabled()) take([...(event.dataTransfer?.files ?? [])])
  }

  const listeners = [
    ['dragover', onOver],
    ['dragleave', onLeave],
    ['drop', onDrop],
  ] as const
  onMounted(() =>
    listeners.forEach(([name, listener]) => document.addEventListener(name, listener)),
  )
  onUnmounted(() =>
    listeners.forEach(([name, listener]) => document.removeEventListener(name, listener)),
  )
  return isOver
}
