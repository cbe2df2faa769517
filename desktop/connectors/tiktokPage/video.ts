import type { WebRequest } from '../../shell/index.ts';

const VIDEO_FILE = /\.(?:flv|m3u8|ts|mp4|m4s)$/i;

/** The stream's picture, which a page that nobody sees has no use for. */
export function isVideoRequest({ address, type }: Pick<WebRequest, 'address' | 'type'>): boolean {
  if (!URL.canParse(address)) return false;
  const { hostname, pathname } = new URL(address);
  return type === 'media' || hostname.startsWith('pull-') || VIDEO_FILE.test(pathname);
}
