import { own, toNumber, toText } from '#shared/settings/rules.ts';
import type { ShellWindow } from '../../shell/index.ts';

interface Heard {
  onSocketOpen(host: string): void;
  onSocketClosed(): void;
  onFrame(frame: Buffer): void;
  /** Chat also comes by requests: the first lines, and all of them where TikTok refuses the socket. */
  onBody(body: Buffer): void;
  onDetached(reason: string): void;
}

const BINARY = 2;
const CHAT_REQUEST = /\/webcast\/im\/fetch/i;
const isWebcastUrl = (address: string) => /tiktok/i.test(address) && /webcast/i.test(address);

/**
 * Listens to what a page receives on its chat socket, without a script in the page. Called before the page loads: a
 * socket that opens earlier would be missed.
 */
export async function captureChat(window: ShellWindow, heard: Heard) {
  const session = await window.devtools();
  const sockets = new Map<string, string>();
  const chatRequests = new Set<string>();

  /** Nobody waits for the answers: Electron gives them once a page has loaded. */
  function listen(target = '') {
    const everywhere = { autoAttach: true, waitForDebuggerOnStart: false, flatten: true };
    session.send('Network.enable', {}, target).catch(() => {});
    // The socket may belong to a worker of the page.
    session.send('Target.setAutoAttach', everywhere, target).catch(() => {});
  }

  async function readBody(requestId: unknown, target: string) {
    const answer = await session.send('Network.getResponseBody', { requestId }, target).catch(() => null);
    const body = toText(own(answer, 'body'));
    if (body) heard.onBody(Buffer.from(body, own(answer, 'base64Encoded') ? 'base64' : 'utf8'));
  }

  const events: Record<string, (params: Record<string, unknown>, target: string, key: string) => unknown> = {
    'Target.attachedToTarget': ({ sessionId }) => listen(toText(sessionId)),
    'Network.webSocketCreated'({ url }, _, key) {
      const address = toText(url);
      sockets.set(key, address);
      if (isWebcastUrl(address)) heard.onSocketOpen(new URL(address).host);
    },
    'Network.webSocketClosed'(_, __, key) {
      if (isWebcastUrl(sockets.get(key) ?? '')) heard.onSocketClosed();
      sockets.delete(key);
    },
    'Network.webSocketFrameReceived'({ response }, _, key) {
      const address = sockets.get(key);
      if (toNumber(own(response, 'opcode')) !== BINARY) return;
      if (address !== undefined && !isWebcastUrl(address)) return;
      heard.onFrame(Buffer.from(toText(own(response, 'payloadData')), 'base64'));
    },
    'Network.responseReceived'({ response }, _, key) {
      if (CHAT_REQUEST.test(toText(own(response, 'url')))) chatRequests.add(key);
    },
    'Network.loadingFinished'({ requestId }, target, key) {
      if (chatRequests.delete(key)) void readBody(requestId, target);
    },
    'Network.loadingFailed': (_, __, key) => chatRequests.delete(key),
  };

  session.onMessage((method, params, target = '') =>
    events[method]?.(params, target, `${target}:${toText(params.requestId)}`),
  );
  session.onDetached(heard.onDetached);
  listen();
}
