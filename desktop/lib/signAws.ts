import { createHash, createHmac } from 'node:crypto';

interface Signing {
  method: string;
  /** Its query, where it has one, in the order of its names. */
  address: string;
  body?: string;
  /** In place of the body, for one that never lies in memory whole. */
  bodyHash?: string;
  /** What is sent beside and must arrive as it was, by lower-case names. */
  sent?: Record<string, string>;
  service: string;
  region: string;
  keyId: string;
  secret: string;
  now?: Date;
}

const sha256 = (text: string) => createHash('sha256').update(text).digest('hex');
const hmac = (key: string | Buffer, text: string) => createHmac('sha256', key).update(text).digest();

/** The headers by which Amazon knows who asks (AWS Signature Version 4). The secret itself never travels. */
export function signAws({
  method,
  address,
  body = '',
  bodyHash = sha256(body),
  sent = {},
  service,
  region,
  keyId,
  secret,
  now = new Date(),
}: Signing) {
  const { host, pathname, search } = new URL(address);
  const time = now.toISOString().replace(/[-:]|\.\d+/g, '');
  const day = time.slice(0, 8);
  const headers = { 'x-amz-content-sha256': bodyHash, 'x-amz-date': time };

  const signed = Object.entries({ ...sent, host, ...headers }).sort(([a], [b]) => (a < b ? -1 : 1));
  const lines = signed.map(([name, value]) => `${name}:${value.trim()}\n`);
  const names = signed.map(([name]) => name).join(';');
  const request = [method, pathname, search.slice(1), lines.join(''), names, bodyHash];
  const scope = `${day}/${region}/${service}/aws4_request`;
  const summary = ['AWS4-HMAC-SHA256', time, scope, sha256(request.join('\n'))].join('\n');
  const key = [day, region, service, 'aws4_request'].reduce<string | Buffer>(hmac, `AWS4${secret}`);
  const signature = createHmac('sha256', key).update(summary).digest('hex');

  const authorization = `AWS4-HMAC-SHA256 Credential=${keyId}/${scope}, SignedHeaders=${names}, Signature=${signature}`;
  return { ...sent, ...headers, Authorization: authorization };
}
