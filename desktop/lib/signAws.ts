import { createHash, createHmac } from 'node:crypto';

interface Signing {
  method: string;
  /** Its query, where it has one, in the order of its names. */
  address: string;
  body?: string;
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
  service,
  region,
  keyId,
  secret,
  now = new Date(),
}: Signing) {
  const { host, pathname, search } = new URL(address);
  const time = now.toISOString().replace(/[-:]|\.\d+/g, '');
  const day = time.slice(0, 8);
  const headers = { 'x-amz-content-sha256': sha256(body), 'x-amz-date': time };

  const lines = Object.entries({ host, ...headers }).map(([name, value]) => `${name}:${value}\n`);
  const names = ['host', ...Object.keys(headers)].join(';');
  const request = [method, pathname, search.slice(1), lines.join(''), names, headers['x-amz-content-sha256']];
  const scope = `${day}/${region}/${service}/aws4_request`;
  const summary = ['AWS4-HMAC-SHA256', time, scope, sha256(request.join('\n'))].join('\n');
  const key = [day, region, service, 'aws4_request'].reduce<string | Buffer>(hmac, `AWS4${secret}`);
  const signature = createHmac('sha256', key).update(summary).digest('hex');

  const authorization = `AWS4-HMAC-SHA256 Credential=${keyId}/${scope}, SignedHeaders=${names}, Signature=${signature}`;
  return { ...headers, Authorization: authorization };
}
