/** Why something failed, without the advice that the button beside it gives. */
export const withoutRetryAdvice = (reason: string) =>
  reason.replaceAll(/，(请重试|请?稍后(重试|再试|刷新))/g, '')
