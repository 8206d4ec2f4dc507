import { onMounted, onUnmounted, ref } from 'vue'

const holdsFiles = ({ dataTransfer }: DragEvent) => dataTransfer?.types.includes('Files') ?? false

/** Accepts files that are dropped anywhere in the window while the screen is open. */
export function useFileDrop(isOff: () => boolean, take: (files: readonly File[]) => void) {
  const isOver = ref(false)

  function onOver(event: DragEvent) {
    if (!holdsFiles(event) || !event.dataTransfer) return
    event.preventDefault()
    event.dataTransfer.dropEffect = isOff() ? 'none' : 'copy'
    isOver.value = !isOff()
  }
  function onLeave({ relatedTarget }: DragEvent) {
    if (relatedTarget === null) isOver.value = false
  }
  function onDrop(event: DragEvent) {
    isOver.value = false
    if (!holdsFiles(event)) return
    event.preventDefault()
    if (!isOff()) take([...(event.dataTransfer?.files ?? [])])
  }

  const hearing = [
    ['dragover', onOver],
    ['dragleave', onLeave],
    ['drop', onDrop],
  ] as const
  onMounted(() => hearing.forEach(([name, hear]) => document.addEventListener(name, hear)))
  onUnmounted(() => hearing.forEach(([name, hear]) => document.removeEventListener(name, hear)))
  return isOver
}
