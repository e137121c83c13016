import type { Page } from 'playwright-core';

/** Loses all answers to a page, until it is loaded anew: the server hears it, and it hears nothing of the server. */
export const loseAnswers = (page: Page): Promise<void> =>
  page.evaluate(() => {
    const data = Object.getOwnPropertyDescriptor(MessageEvent.prototype, 'data')?.get;
    Object.defineProperty(MessageEvent.prototype, 'data', {
      get(this: MessageEvent) {
        return this.target instanceof WebSocket ? '[]' : data?.call(this);
      },
    });
  });
