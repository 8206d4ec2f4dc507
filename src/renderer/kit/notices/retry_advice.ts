/** Removes "please try again" from an error message that is shown beside a retry button. */
export const withoutRetryAdvice = (reason: string) =>
  reason.replaceAll(/，(请重试|请?稍后(重试|再试|刷新))/g, '')
