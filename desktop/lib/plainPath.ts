/**
 * The path of an address, or null for one that a URL parser reads differently than it is written: tabs vanish and
 * backslashes become slashes there, so that what looks like a harmless path ends elsewhere.
 */
export function plainPath(address: string): { path: string; search: string } | null {
  const parsed = URL.parse(address, 'http://host');
  const [path] = address.split('?', 1);
  if (parsed?.origin !== 'http://host' || parsed.username || parsed.pathname !== path) return null;
  return { path, search: parsed.search };
}
