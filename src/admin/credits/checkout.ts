import { publicSettings } from '#platform/shared/settings.ts';

/** The browser's client of the payment provider, as far as it is used. */
interface CheckoutClient {
  /** Newer versions lack it. */
  redirectToCheckout?(checkout: { sessionId: string }): Promise<{ error?: unknown }>;
}

declare global {
  interface Window {
    Stripe?: (publicKey: string) => CheckoutClient;
  }
}

const address = 'https://js.stripe.com/v3/';

/** Begins to load the provider's client, which has to come from the provider itself. */
export function loadCheckout(): void {
  if (!publicSettings().STRIPE_PUBLIC || document.querySelector(`script[src="${address}"]`)) return;
  document.head.append(Object.assign(document.createElement('script'), { src: address, async: true }));
}

/** Takes the customer to a checkout; by its address where the provider's client is missing, has no way there or fails. */
export async function goToCheckout({ id, url }: { id: string; url: string }): Promise<void> {
  const { STRIPE_PUBLIC } = publicSettings();
  const client = STRIPE_PUBLIC ? window.Stripe?.(STRIPE_PUBLIC) : undefined;
  if (!client?.redirectToCheckout) return location.assign(url);
  const result = await client.redirectToCheckout({ sessionId: id }).catch(error => ({ error }));
  if (result?.error) location.assign(url);
}
