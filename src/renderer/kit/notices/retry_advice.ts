/** An error message without "please try again", for places with a retry button. */
export const withoutRetryAdvice = (reason: string) =>
  reason.replaceAll(/，(请重试|请?稍后(重试|再试|刷新))/g, '')
