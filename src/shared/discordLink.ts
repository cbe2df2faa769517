const HOST = /^(?:(?:ptb|canary)\.)?discord(?:app)?\.com$/;
const PATH = /^\/api(?:\/v\d+)?\/webhooks\/\d+\/[\w-]+/;

/** A link with which anybody may post to one Discord channel. */
export function looksLikeWebhookUrl(link: string): boolean {
  const url = URL.parse(link.trim());
  return url?.protocol === 'https:' && HOST.test(url.hostname) && PATH.test(url.pathname);
}
