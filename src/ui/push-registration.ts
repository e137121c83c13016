import { phone } from '#platform/client/phone/phone.ts';

/** Registers the phone app for notices under the edition's id at the push service, once the phone is ready. */
export function OneSignalInit(appId?: string | null): void {
  if (!phone.isApp) return;
  void phone.ready.then(async () => {
    if (!appId) return alert('Not subscribing to push notifications as no appId configured');
    console.info(`User accepted notifications: ${await phone.allowNotices?.(appId)}`);
  });
}
