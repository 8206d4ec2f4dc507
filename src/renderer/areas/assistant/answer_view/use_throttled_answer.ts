import { computed, onScopeDispose, shallowRef, watch } from 'vue'
import { isAnswerRunning } from '../answer/ai_answer'
import type { V2Answer } from '../answer/ai_answer'

/**
 * Limits rendering to once per frame while an answer streams. The finished answer is rendered
 * immediately, because a hidden window gets no animation frames.
 */
export function useThrottledAnswer(answer: () => V2Answer, live: () => boolean) {
  const isRunning = computed(() => isAnswerRunning(answer(), live()))
  const drawn = shallowRef(answer())
  let frame = 0

  function draw() {
    cancelAnimationFrame(frame)
    frame = 0
    drawn.value = answer()
  }
  watch([answer, isRunning], () => {
    if (!isRunning.value) draw()
    else frame ||= requestAnimationFrame(draw)
  })
  onScopeDispose(() => cancelAnimationFrame(frame))
  return { drawn, isRunning }
}
