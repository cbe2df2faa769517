const SCHEME = /^[a-z][a-z\d+.-]*:\/\//i;

/** The bare name of a channel, also of one that was pasted as its address or with an at sign. */
export function channelNameFromUrl(text: string): string {
  const [address = ''] = text.trim().split(/[?#]/, 1);
  const parts = address
    .replace(SCHEME, '')
    .split('/')
    .map(part => part.trim())
    .filter(Boolean);
  const hasHost = (SCHEME.test(address) || parts.length > 1) && parts[0]?.includes('.');
  const names = hasHost ? parts.slice(1) : parts;
  const name = names.find(part => part.startsWith('@')) ?? names.find(part => part !== 'popout') ?? '';
  return name.replace(/^@/, '').trim();
}
