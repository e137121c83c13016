import { createHmac } from 'node:crypto';
import { z } from 'zod';
import { log } from '#platform/server/log.ts';
import { askOutside } from '#platform/server/outside.ts';
import { serverRunning } from '#platform/server/running.ts';
import { isSameSecret } from '#platform/server/same-secret.ts';
import { passed } from '#platform/server/steady-clock.ts';
import { serverNow } from '#platform/shared/clock.ts';

/** The client of the payment provider. What the provider prescribes stands in this file alone. */

const settings = () => serverRunning().server.settings.private;

/** The version of the provider's interface: answers keep this form, whatever changes later. */
const version = '2024-06-20';

type Value = string | number | readonly Value[] | { readonly [key: string]: Value };

/** Nested values as fields of a form: "items[0][price]". */
const fields = (value: Value, name = ''): [string, string][] =>
  typeof value === 'object'
    ? Object.entries(value).flatMap(([key, inner]) => fields(inner, name ? `${name}[${key}]` : key))
    : [[name, String(value)]];

/** `once` names what is wanted: asked again by the same name, the provider does nothing twice. */
async function ask(path: string, parameters: Value, once: string): Promise<Response> {
  const { STRIPE_URL = 'https://api.stripe.com', STRIPE_SECRET } = settings();
  if (!STRIPE_SECRET) throw new Error('The settings name no account at the payment provider');
  const answer = await askOutside(`${STRIPE_URL}/v1/${path}`, {
    method: 'POST',
    headers: {
      authorization: `Bearer ${STRIPE_SECRET}`,
      'content-type': 'application/x-www-form-urlencoded',
      'idempotency-key': once,
      'stripe-version': version,
    },
    body: new URLSearchParams(fields(parameters)).toString(),
  });
  // 409: an earlier try is still under way there.
  const isLater = answer.status >= 500 || answer.status === 409 || answer.status === 429;
  if (isLater) throw new Error(`The payment provider answered ${answer.status}`);
  return answer;
}

const refusal = z.object({ error: z.object({ code: z.string().optional(), message: z.string().optional() }) });
const refusalOf = async (answer: Response) => refusal.safeParse(await answer.json()).data?.error;

interface CheckoutRequest {
  purchaseId: string;
  /** The packages, with their prices in cents. */
  lines: { name: string; cents: number; amount: number }[];
  email?: string;
  language: string;
  /** Where the customer comes back to, paid or not. */
  success: string;
  cancel: string;
}

const checkout = z.object({ id: z.string(), url: z.string() });

export async function openCheckout(request: CheckoutRequest): Promise<z.output<typeof checkout>> {
  // Customers would pay, and no notice of it could be believed.
  if (!settings().STRIPE_WEBHOOK_SECRET)
    throw new Error('The settings lack STRIPE_WEBHOOK_SECRET: no credits are sold');
  const { purchaseId, lines, email, language, success, cancel } = request;
  const answer = await ask(
    'checkout/sessions',
    {
      mode: 'payment',
      client_reference_id: purchaseId,
      ...(email && { customer_email: email }),
      locale: language,
      success_url: success,
      cancel_url: cancel,
      line_items: lines.map(({ name, cents, amount }) => ({
        quantity: amount,
        price_data: { currency: 'eur', unit_amount: cents, product_data: { name } },
      })),
    },
    purchaseId,
  );
  if (!answer.ok) throw new Error(`The payment provider refused a checkout: ${(await refusalOf(answer))?.message}`);
  return checkout.parse(await answer.json());
}

/** Ends a checkout, so that it can't be paid any more. One that is over already stays as it is. */
export async function closeCheckout(checkoutId: string): Promise<void> {
  await ask(`checkout/sessions/${checkoutId}/expire`, {}, `${checkoutId} over`);
}

export type RefundState = 'succeeded' | 'pending' | 'failed';

const refundStates: Record<string, RefundState> = { succeeded: 'succeeded', failed: 'failed', canceled: 'failed' };
const refundState = z.string().transform(status => refundStates[status] ?? 'pending');

export interface Refund {
  /** The provider's id; unknown of one that it refuses. */
  id?: string;
  state: RefundState;
}

const refundObject = z
  .object({ id: z.string(), status: refundState })
  .transform(({ id, status: state }): Refund => ({ id, state }));

/** Gives back a whole payment. The provider tells later how a refund ended that is pending. */
export async function refundPayment(paymentId: string, purchaseId: string, once: string): Promise<Refund> {
  const answer = await ask('refunds', { payment_intent: paymentId, metadata: { purchaseId } }, once);
  if (answer.ok) return refundObject.parse(await answer.json());
  const refused = await refusalOf(answer);
  if (refused?.code === 'charge_already_refunded') return { state: 'succeeded' };
  log('The payment provider refused a refund', { purchaseId, reason: refused?.message });
  return { state: 'failed' };
}

const toleratedSeconds = 300;

/** Whether the provider itself sent this, and just now. The log tells of notices whose signature is another one. */
export function isFromProvider(signature: string | undefined, body: string): boolean {
  const isGenuine = !!signature && isSigned(signature, body);
  if (signature && !isGenuine) tellOfRefusal();
  return isGenuine;
}

const hourMs = 3_600_000;
let toldAt = Number.NEGATIVE_INFINITY;

/** One line an hour: strangers may sign notices, too. */
function tellOfRefusal(): void {
  if (passed() - toldAt < hourMs) return;
  toldAt = passed();
  log(
    'A notice of a payment was refused: if customers pay and get no credits, STRIPE_WEBHOOK_SECRET is not the secret of this webhook, or the clock is wrong',
  );
}

function isSigned(signature: string, body: string): boolean {
  const { STRIPE_WEBHOOK_SECRET: secret } = settings();
  const parts = signature.split(',').map(part => part.split('=', 2));
  const time = parts.find(([name]) => name === 't')?.[1] ?? '';
  if (!secret || !(Math.abs(serverNow() / 1000 - Number(time)) < toleratedSeconds)) return false;
  const right = createHmac('sha256', secret).update(`${time}.${body}`).digest();
  return parts.some(([name, value = '']) => name === 'v1' && isSameSecret(Buffer.from(value, 'hex'), right));
}

const purchaseId = z.string();
const checkoutEvent = z.object({
  id: z.string(),
  client_reference_id: purchaseId,
  payment_status: z.string(),
  payment_intent: z.string().nullish(),
});
const refundEvent = z.object({ metadata: z.object({ purchaseId }) });

export type Notice =
  | { about: 'payment'; purchaseId: string; checkoutId: string; paymentId?: string | null; isPaid: boolean }
  | { about: 'refund'; purchaseId: string; refund: Refund };

const payment =
  (isOver: boolean) =>
  (object: unknown): Notice | undefined => {
    const { data } = checkoutEvent.safeParse(object);
    const isPaid = data?.payment_status === 'paid';
    // Some payments arrive days after the checkout.
    if (!data || (!isPaid && !isOver)) return undefined;
    const { id: checkoutId, client_reference_id: purchaseId, payment_intent: paymentId } = data;
    return { about: 'payment', purchaseId, checkoutId, paymentId, isPaid };
  };
const refund = (object: unknown): Notice | undefined => {
  const [{ data }, { data: refund }] = [refundEvent.safeParse(object), refundObject.safeParse(object)];
  return data && refund && { about: 'refund', purchaseId: data.metadata.purchaseId, refund };
};

const readers: Record<string, (object: unknown) => Notice | undefined> = {
  'checkout.session.completed': payment(false),
  'checkout.session.async_payment_succeeded': payment(false),
  'checkout.session.async_payment_failed': payment(true),
  'checkout.session.expired': payment(true),
  'refund.updated': refund,
  'refund.failed': refund,
  'charge.refund.updated': refund,
};

const event = z.object({ type: z.string(), data: z.object({ object: z.unknown() }) });

/** What the provider tells about a purchase of credits; nothing when it is about something else. */
export function readNotice(body: string): Notice | undefined {
  const { type, data } = event.parse(JSON.parse(body));
  return readers[type]?.(data.object);
}
