const OWN_WORDS = /^(?:YouTube answered \d+|unreadable answer)$/;

/**
 * Why the website could not be read, in the same few words on every PC, so that the usage report can add them up.
 * Never an address, and nothing from the page.
 */
export function whyOf(error: Error): string {
  if (OWN_WORDS.test(error.message)) return error.message;
  const { name, code, cause } = (error.cause ?? error) as Error & {
    code?: string;
    cause?: { code?: string };
  };
  if (name === 'TimeoutError' || name === 'AbortError') return 'timed out';
  const sign = String(cause?.code ?? code ?? '')
    .replace(/[^A-Z_]/g, '')
    .slice(0, 30);
  if (sign) return `no connection (${sign})`;
  return name === 'TypeError' && error.cause ? 'no connection' : 'something unexpected';
}
