import { createHash, createHmac } from 'node:crypto';
import { serverNow } from '#platform/shared/clock.ts';
import { percentEncoded } from '../percent-encoded.ts';

export interface AwsAccess {
  accessKeyId: string;
  secretAccessKey: string;
  region: string;
}

const hmac = (key: string | Buffer, text: string) => createHmac('sha256', key).update(text).digest();

/**
 * An address that allows one request to the object storage for some time (Signature Version 4). The request has to
 * carry exactly these headers, so that a signed length and type can't be exceeded.
 */
export function signedAddress(
  method: string,
  address: URL,
  { accessKeyId, secretAccessKey, region }: AwsAccess,
  {
    headers = {},
    seconds = 900,
    now = new Date(serverNow()),
  }: { headers?: Record<string, string>; seconds?: number; now?: Date } = {},
): string {
  const time = now.toISOString().replace(/[-:]|\.\d+/g, '');
  const day = time.slice(0, 8);
  const scope = `${day}/${region}/s3/aws4_request`;
  const signed = Object.entries({ ...headers, host: address.host })
    .map(([name, value]) => [name.toLowerCase(), value.trim()] as const)
    .sort(([a], [b]) => (a < b ? -1 : 1));
  const names = signed.map(([name]) => name).join(';');
  const query = [
    ...address.searchParams,
    ['X-Amz-Algorithm', 'AWS4-HMAC-SHA256'],
    ['X-Amz-Credential', `${accessKeyId}/${scope}`],
    ['X-Amz-Date', time],
    ['X-Amz-Expires', String(seconds)],
    ['X-Amz-SignedHeaders', names],
  ]
    .map(([name = '', value = '']) => `${percentEncoded(name)}=${percentEncoded(value)}`)
    .sort()
    .join('&');
  const path = decodeURIComponent(address.pathname).split('/').map(percentEncoded).join('/');
  const request = [method, path, query, ...signed.map(pair => pair.join(':')), '', names, 'UNSIGNED-PAYLOAD'].join(
    '\n',
  );
  const digest = createHash('sha256').update(request).digest('hex');
  const key = [day, region, 's3', 'aws4_request'].reduce<string | Buffer>(hmac, `AWS4${secretAccessKey}`);
  const signature = hmac(key, ['AWS4-HMAC-SHA256', time, scope, digest].join('\n')).toString('hex');
  return `${address.origin}${path}?${query}&X-Amz-Signature=${signature}`;
}
