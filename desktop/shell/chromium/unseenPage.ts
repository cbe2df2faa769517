import type { RunningBrowser } from './browser.ts';
import { createTargets } from './targets.ts';

/** Chromium makes a page that nobody sees only after it has made an ordinary one. */
async function make({ session }: RunningBrowser) {
  const unseen = () => session.send('Target.createTarget', { url: 'about:blank', hidden: true });
  try {
    return await unseen();
  } catch {
    const { targetId } = await session.send('Target.createTarget', { url: 'about:blank', background: true });
    const page = await unseen();
    await session.send('Target.closeTarget', { targetId });
    return page;
  }
}

/** Work that needs a page of the profile, but no window. */
export async function openUnseenPage(browser: RunningBrowser) {
  const { session } = browser;
  const { targetId } = await make(browser);
  const { sessionId } = await session.send('Target.attachToTarget', { targetId, flatten: false });
  const targets = createTargets(session);

  return {
    send: (method: string, params?: Record<string, unknown>) => targets.send(sessionId, method, params),
    on(event: string, listener: (params: Record<string, unknown>) => void) {
      targets.onMessage((method, params, target) => {
        if (target === sessionId && method === event) listener(params);
      });
    },
    close() {
      targets.stop();
      session.send('Target.closeTarget', { targetId }).catch(() => {});
    },
  };
}
