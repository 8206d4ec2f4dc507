import { effectScope, onScopeDispose, shallowRef, watch } from 'vue'

/**
 * Creates a model for the item that is open, such as a row in its drawer. When `key` changes, the
 * old model's effect scope is stopped, so that its late responses are ignored. `key` returns null
 * when nothing is open; the last model is then kept, as the drawer still shows it while closing.
 *
 *     const opened = useOpened(
 *       () => props.taskId,
 *       (id) => createTeamTask(id, deps),
 *     )
 */
export function useOpened<Key extends string | number, Model>(
  key: () => Key | null,
  create: (key: Key) => Model,
) {
  const opened = shallowRef<Model | null>(null)
  let scope = effectScope()
  watch(
    key,
    (now) => {
      scope.stop()
      scope = effectScope()
      if (now !== null) opened.value = scope.run(() => create(now)) ?? null
    },
    { immediate: true },
  )
  onScopeDispose(() => scope.stop())
  return opened
}
