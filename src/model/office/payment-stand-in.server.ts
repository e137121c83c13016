import { createHmac } from 'node:crypto';
import Fastify from 'fastify';
import { serverNow } from '#platform/shared/clock.ts';
import { escapeHtml } from '#platform/shared/escape-html.ts';
import { randomId } from '#platform/shared/ids.ts';

const secret = 'sk_local';
const webhookSecret = 'whsec_local';

interface Checkout {
  id: string;
  client_reference_id: string;
  payment_status: 'unpaid' | 'paid';
  payment_intent: string | null;
  success_url: string;
  cancel_url: string;
  /** In cents. */
  amount_total: number;
}

/**
 * A small payment provider for tests and developers: whoever comes to a checkout pays with one click. `games` is the
 * address of the server that sells.
 */
export async function startPaymentProvider(games: () => string, port = 0) {
  const checkouts = new Map<string, Checkout>();
  const refunds: string[] = [];
  /** The statuses with which the next questions for a refund are refused. */
  const refusals: number[] = [];
  const http = Fastify({ forceCloseConnections: true });
  http.addContentTypeParser(
    'application/x-www-form-urlencoded',
    { parseAs: 'string' },
    async (_: unknown, body: string) => Object.fromEntries(new URLSearchParams(body)),
  );
  http.addHook('onRequest', async ({ url, headers }, reply) => {
    if (url.startsWith('/v1/') && headers.authorization !== `Bearer ${secret}`)
      return reply.code(401).send({ error: {} });
  });

  /** What the provider tells the server, with its signature. */
  function notice(type: string, object: object, time = Math.floor(serverNow() / 1000)): RequestInit {
    const body = JSON.stringify({ id: randomId(), type, data: { object } });
    const signature = createHmac('sha256', webhookSecret).update(`${time}.${body}`).digest('hex');
    const headers = { 'content-type': 'application/json', 'stripe-signature': `t=${time},v1=${signature}` };
    return { method: 'POST', headers, body };
  }
  const tell = (type: string, object: object) => fetch(`${games()}/payments`, notice(type, object));

  /** Pays at an open checkout. */
  async function payAt(checkoutId: string): Promise<Checkout | undefined> {
    const checkout = checkouts.get(checkoutId);
    if (!checkout) return undefined;
    Object.assign(checkout, { payment_status: 'paid', payment_intent: `pi_${randomId()}` });
    await tell('checkout.session.completed', checkout);
    return checkout;
  }

  http.post<{ Body: Record<string, string> }>('/v1/checkout/sessions', async ({ body }) => {
    const { client_reference_id = '', success_url = '', cancel_url = '' } = body;
    const lines = Object.keys(body).filter(name => name.endsWith('[unit_amount]'));
    const amount_total = lines.reduce((sum, name) => {
      const quantity = body[name.replace('[price_data][unit_amount]', '[quantity]')];
      return sum + Number(body[name]) * Number(quantity);
    }, 0);
    const id = `cs_${randomId()}`;
    const checkout: Checkout = {
      id,
      client_reference_id,
      payment_status: 'unpaid',
      payment_intent: null,
      success_url,
      cancel_url,
      amount_total,
    };
    checkouts.set(id, checkout);
    return { ...checkout, url: `${url}/pay/${id}` };
  });
  http.post<{ Params: { id: string } }>('/v1/checkout/sessions/:id/expire', async ({ params: { id } }, reply) => {
    const checkout = checkouts.get(id);
    if (checkout?.payment_status !== 'unpaid') return reply.code(400).send({ error: {} });
    checkouts.delete(id);
    return checkout;
  });
  http.post<{ Body: Record<string, string> }>('/v1/refunds', async ({ body: { payment_intent = '' } }, reply) => {
    const refusal = refusals.shift();
    if (refusal) return reply.code(refusal).send({ error: {} });
    const isKnown = [...checkouts.values()].some(checkout => checkout.payment_intent === payment_intent);
    if (!isKnown) return reply.code(400).send({ error: { code: 'resource_missing' } });
    if (refunds.includes(payment_intent)) return reply.code(400).send({ error: { code: 'charge_already_refunded' } });
    refunds.push(payment_intent);
    return { id: `re_${randomId()}`, status: 'succeeded' };
  });

  http.get<{ Params: { id: string } }>('/pay/:id', async ({ params: { id } }, reply) => {
    const checkout = checkouts.get(id);
    if (!checkout) return reply.code(404).send();
    const page = `<!doctype html><meta charset="utf-8"><meta name="viewport" content="width=device-width"><title>Checkout</title>
      <p>€${(checkout.amount_total / 100).toFixed(2)}</p><form method="post"><button>Pay</button></form>
      <p><a href="${escapeHtml(checkout.cancel_url)}">Back</a></p>`;
    return reply.type('text/html').send(page);
  });
  http.post<{ Params: { id: string } }>('/pay/:id', async ({ params: { id } }, reply) => {
    const checkout = await payAt(id);
    return checkout ? reply.redirect(checkout.success_url, 303) : reply.code(404).send();
  });

  const url = await http.listen({ port, host: '127.0.0.1' });
  return {
    url,
    settings: { STRIPE_URL: url, STRIPE_SECRET: secret, STRIPE_WEBHOOK_SECRET: webhookSecret },
    checkouts,
    refunds,
    refusals,
    notice,
    tell,
    payAt,
    close: () => http.close(),
  };
}
