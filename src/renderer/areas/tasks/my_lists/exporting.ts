/** Exports lists as CSV files: a file from the service for one list, or the loaded rows. */
import { shallowRef } from 'vue'
import { emptyReason } from '../../../base/model_kit/load'
import type { LoadState } from '../../../base/model_kit/load'
import { saveRows } from '../../../base/model_kit/save_rows'
import type { ScreenDeps } from '../../../base/model_kit/screen_deps'
import { samePerson } from '../../../base/same_person'
import { themeCsvBytes } from '../shared/csv_bytes'
import { loadErrorText } from '../shared/task_pages'
import type { SharedGroup } from './row_order'
import type { ListRowEntry } from './rows_load'
import type { ThemeApi, ThemeView } from './theme_lists/theme_api'
import type { ThemeList } from './theme_lists/theme_list'
import { themeRowDue, themeRowOwners, themeRowTitle } from './theme_lists/theme_row'
import { companyLabel, MISSING } from './theme_lists/theme_texts'

const COLUMNS: readonly (readonly [string, (entry: ListRowEntry) => string])[] = [
  ['任务标题', ({ row }) => themeRowTitle(row)],
  ['档', ({ row }) => row.tierLabel],
  ['类型', ({ list }) => list.label],
  ['公司', ({ list }) => companyLabel(list.companyId)],
  ['负责人', ({ row }) => themeRowOwners(row)],
  ['期限', ({ row }) => themeRowDue(row) || '未设期限'],
  ['状态', ({ row }) => row.status || MISSING],
]

export interface ExportingDeps extends Pick<ScreenDeps, 'toast' | 'who' | 'saveCsv' | 'saveFile'> {
  readonly themes: Pick<ThemeApi, 'export'>
  readonly inView: () => ThemeView
  readonly chosen: () => ThemeList | null
  readonly filtered: () => readonly ListRowEntry[]
  /**
   * The load of the lists or, once they have loaded, of their rows. If there are no rows to export,
   * it provides the reason.
   */
  readonly source: () => Pick<LoadState<unknown>, 'data' | 'text'>
  readonly day: () => string
  /** Notice on the rows that aren't loaded and so aren't exported; may be empty. */
  readonly missingNotice: () => string
}

export function createExporting(deps: ExportingDeps) {
  const { themes, inView, chosen, filtered, toast, who, saveCsv, saveFile } = deps
  /** Id of the list that is being exported. */
  const busy = shallowRef<number | null>(null)

  async function exportList(list: ThemeList, done = `已导出${list.label}`) {
    if (busy.value !== null) return
    const isSame = samePerson(who)
    busy.value = list.id
    const response = await themes.export(list.id, inView())
    busy.value = null
    if (!isSame()) return
    const bytes = themeCsvBytes(response.data)
    if (!response.ok) toast.error(loadErrorText(response))
    else if (bytes === null) toast.error('导出没有取到，未保存文件')
    else {
      const name = `${companyLabel(list.companyId)}_${list.label}_${list.dataDay}.csv`
      void saveFile(name, bytes, { done })
    }
  }

  function exportRows(name: string, shown: readonly ListRowEntry[], none: string, message: string) {
    const source = deps.source()
    const notice = deps.missingNotice()
    if (notice && shown.length > 0) toast.info(notice)
    saveRows(
      { saveCsv, toast },
      {
        name,
        rows: shown,
        columns: COLUMNS,
        failureText: source.data === null ? source.text : null,
        emptyText: emptyReason(source, none),
        done: (count) => `${message} ${count} 行${notice && '；仅含已载入行，未导出全量'}`,
      },
    )
  }

  return Object.freeze({
    busy,
    exportList,
    /** Exports the chosen list from the service, or the filtered rows if no list is chosen. */
    exportShown() {
      const list = chosen()
      return list
        ? exportList(list, '已导出当前清单')
        : exportRows(`清单_${deps.day()}`, filtered(), '现在没有可导出的行', '已导出当前筛选的')
    },
    exportShared: ({ company }: SharedGroup) =>
      exportRows(
        `${companyLabel(company)}_共享清单`,
        filtered().filter(({ list }) => list.companyId === company),
        '这家公司现在没有可导出的行',
        '已导出',
      ),
  })
}
