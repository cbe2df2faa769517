import type { ViaAccount } from '#shared/contract/signIns.ts';
import type { PlatformId } from '#shared/platforms/ids.ts';
import { platformLabel } from '#shared/platforms/list.ts';
import { toast } from '../../../components/layers/index.ts';
import { t } from '../../../i18n/index.ts';

/** Says where the sign-in goes on: the browser may have opened behind this window. The account says so itself. */
export async function inBrowser(platform: PlatformId, start: Promise<{ ok: true } | ViaAccount>) {
  if ('viaAccount' in (await start)) return;
  toast(t('Finish signing in to {platform} in your browser.', { platform: platformLabel(platform) }));
}
