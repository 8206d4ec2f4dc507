import { shanghaiDate } from '../../../../core/tools/days'
import type { ApiResult } from '../../../../shared/records'
import { createLoad } from '../../../base/model_kit/load'
import { loaded, readResponse } from '../../../base/model_kit/load_result'
import { saveRows } from '../../../base/model_kit/save_rows'
import type { ScreenDeps } from '../../../base/model_kit/screen_deps'
import { appFailureText, withMalformedText } from '../../../base/requests/status_text'
import { detailOf, parseDrawList, withTask } from './draw_jobs'
import type { DrawDetail } from './draw_jobs'

export interface DrawRequests {
  readonly jobs: () => Promise<ApiResult>
  readonly job: (jobId: string) => Promise<ApiResult>
  /** Loads the OA task that a picture is for. */
  readonly prepare: (taskId: number) => Promise<ApiResult>
}

const listFailureText = withMalformedText(appFailureText, '出图记录暂时取不到，请刷新重试')
const detailFailureText = withMalformedText(appFailureText, '出图详情数据格式无法识别。')

/** The sizes of pictures. All of them are available for each of the `USES`. */
export const SIZES = ['1024 × 1024', '1536 × 1536', '2048 × 2048']
export const USE_NOTE = '使用接口支持的方图尺寸'
export const USES = ['主图', '详情图', '场景图', '改图草稿']

type DrawingDeps = Pick<ScreenDeps, 'toast' | 'saveCsv' | 'now'> & {
  readonly requests: Pick<DrawRequests, 'jobs'>
}

export function createDrawing({ requests, now, ...deps }: DrawingDeps) {
  return Object.freeze({
    jobs: createLoad({
      ask: async () => readResponse(await requests.jobs(), parseDrawList, listFailureText),
    }),

    exportUses: () =>
      saveRows(deps, {
        name: `图片用途与尺寸_${shanghaiDate(0, now())}`,
        rows: USES,
        columns: [
          ['用途', (use) => use],
          ['尺寸', () => SIZES.join(' / ')],
          ['怎么用', () => USE_NOTE],
        ],
        done: () => '已导出图片用途',
      }),
  })
}

/** One picture job and its OA task. The job is shown while the task is still loading. */
export const createDrawJob = (jobId: string, requests: Pick<DrawRequests, 'job' | 'prepare'>) =>
  createLoad<DrawDetail>({
    async ask(_, { show }) {
      const response = readResponse(await requests.job(jobId), detailOf, detailFailureText)
      const taskId = response.data?.job?.taskId ?? null
      if (response.data === null || taskId === null) return response
      show(response.data)
      return loaded(withTask(response.data, await requests.prepare(taskId)))
    },
  })
