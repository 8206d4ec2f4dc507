import { onScopeDispose, watch } from 'vue'
import { VIEW_READ_ONLY } from '../../../core/view_as'
import { isReadOnly } from '../../base/roles'
import { store } from '../../base/store'

const WRITE_WORDS =
  '保存 提交 删除 新建 新增 添加 指派 分配给 确认分配 认领 接单 批准 验收 驳回 撤回 催办 催一下 ' +
  '发提醒 标为 标记 已处理 已读 清空记录 清空全部 更新进度 暂停 启用 恢复进行 重新进行 取消任务 ' +
  '重新打开 改期 推迟 稍后提醒 发送 上传 生成 绑定 解绑 确认执行 回报 使用反馈 这类不需要 ' +
  '发给 朗读 试听'
const WRITES = new RegExp(WRITE_WORDS.replaceAll(' ', '|'))

const OFF_CLASS = 'admin-view-write-disabled'

/** The original state of the disabled buttons. */
const originals = new WeakMap<HTMLButtonElement, { disabled: boolean; title: string }>()

/**
 * Whether a button writes data, judging by its label, name and tooltip. `data-view-write` marks a
 * button that writes without a word from `WRITE_WORDS`, `data-view-control` one that has or may have
 * such a word, but only navigates, opens or selects.
 */
function writes(button: HTMLButtonElement): boolean {
  if (button.dataset.viewWrite !== undefined) return true
  if (button.dataset.viewControl !== undefined || button.closest('[role="tablist"]')) return false
  const title = originals.get(button)?.title ?? button.title
  return WRITES.test(`${button.textContent} ${button.getAttribute('aria-label') ?? ''} ${title}`)
}

function disableButton(button: HTMLButtonElement) {
  const { disabled, title } = button
  if (!originals.has(button)) originals.set(button, { disabled, title })
  // Set only what differs: setting `disabled` or `class` runs the observer again.
  if (!disabled) button.disabled = true
  if (title !== VIEW_READ_ONLY) button.title = VIEW_READ_ONLY
  if (!button.classList.contains(OFF_CLASS)) button.classList.add(OFF_CLASS)
}

function restoreButton(button: HTMLButtonElement) {
  const original = originals.get(button)
  if (original === undefined) return
  originals.delete(button)
  Object.assign(button, original)
  button.classList.remove(OFF_CLASS)
}

function updateButtons() {
  const readOnly = isReadOnly(store.auth.me)
  for (const button of document.querySelectorAll('button')) {
    if (readOnly && writes(button)) disableButton(button)
    else restoreButton(button)
  }
}

/**
 * Disables all buttons that write while the user views the client as somebody else, also in
 * dialogs and after a re-render. Call it once, in the root component of a window.
 */
export function useViewReadOnly() {
  const observer = new MutationObserver(updateButtons)

  watch(
    () => isReadOnly(store.auth.me),
    (readOnly) => {
      observer.disconnect()
      updateButtons()
      if (!readOnly) return
      observer.observe(document.body, {
        subtree: true,
        childList: true,
        characterData: true,
        attributeFilter: ['disabled', 'class'],
      })
    },
    { immediate: true, flush: 'post' },
  )
  onScopeDispose(() => observer.disconnect())
}
