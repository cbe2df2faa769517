import type { ViaAccount } from '#shared/contract/signIns.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import { SITE_HOST } from '#shared/site.ts';
import { isWebAddress } from '../../lib/outside.ts';
import type { AccountPlatform } from '../../signIns/index.ts';
import { reply } from '../router.ts';
import type { Ground } from '../wiring/ground.ts';

/**
 * While the Sendaro account keeps the streamer's sign-ins, every Connect button goes through it. Null means that the
 * platform's own sign-in goes on.
 */
export async function startViaAccount(
  platform: AccountPlatform,
  { account, shell }: Pick<Ground, 'account' | 'shell'>,
) {
  const signIns = account();
  if (!signIns?.active()) return null;
  try {
    const { url, code } = await signIns.connect(platform);
    if (isWebAddress(url)) await shell.openExternal(url);
    return { ok: true, viaAccount: true, code } satisfies ViaAccount;
  } catch (error) {
    return reply(400, { error: (error as Error).message });
  }
}

/** This build lacks what the platform's sign-in needs: a client id, or the relay. */
export const notInThisCopyText = (platform: string, t: Translate) =>
  t(
    "{platform} sign-in isn't available in this copy of Sendaro. Download the latest from {site}, then try again.",
    { platform, site: SITE_HOST },
  );
export const notInThisCopy = (platform: string, t: Translate) =>
  reply(500, { error: notInThisCopyText(platform, t) });

/** The browser came back with a sign-in that no longer counts. */
export const olderSignIn = (t: Translate) =>
  reply(400, {
    error: t(
      'You started another sign-in after this one, or this one took more than ten minutes. Close this tab, go back to Sendaro and press the button there once more.',
    ),
  });
