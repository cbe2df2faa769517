import { expect, test } from 'vitest';
import { signAws } from './signAws.ts';

test('signs a request as in the examples of Amazon’s documentation', () => {
  const signatureOf = (query: string) =>
    signAws({
      method: 'GET',
      address: `https://examplebucket.s3.amazonaws.com/?${query}`,
      service: 's3',
      region: 'us-east-1',
      keyId: 'AKIAIOSFODNN7EXAMPLE',
      secret: 'wJalrXUtnFEMI/K7MDENG/bPxRfiCYEXAMPLEKEY',
      now: new Date('2013-05-24T00:00:00Z'),
    }).Authorization.split('Signature=')[1];
  expect([signatureOf('lifecycle='), signatureOf('max-keys=2&prefix=J')]).toEqual([
    'fea454ca298b7da1c68078a5d1bdbfbbe0d65c699e0f91ac7a200a0136783543',
    '34b48302e7b5fa45bde8084f4b7868a86f0a534bc59db6670ed5711ef69dc6f7',
  ]);
});
