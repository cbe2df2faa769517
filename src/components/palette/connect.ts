/*
 * Builds the search entries that lead to the platform setup: one for each platform, one for the
 * stream key and one for the setup as a whole. They all open the same tab and differ in id, label,
 * path and keywords. That way a search for a sign-in, a tip service or a stream key ends up in one
 * place.
 */
import { TIP_SERVICES } from '#shared/tipServices.ts';
import { msg, t } from '../../i18n/index.ts';
import type { PaletteEntry } from './entries.ts';

/** The entry of the navigation that opens every platform's setup. */
const TAB = 'connections';

/** What a streamer may search for on the way to each platform. */
const PLATFORMS = {
  Twitch: 'purple',
  TikTok: 'live studio',
  YouTube: 'google',
  Kick: '',
  Instagram: '',
  Facebook: 'meta',
  Rumble: '',
};

/**
 * Goes into the keywords of the last entry, so the name of a tip service finds it.
 */
const TIPS = Object.values(TIP_SERVICES)
  .map(({ name }) => name.toLowerCase())
  .join(' ');

const entry = (id: string, path: string, rest: Pick<PaletteEntry, 'label' | 'labelEn' | 'keywords'>) =>
  ({
    id,
    kind: 'action',
    icon: 'link',
    path: t(path),
    pathEn: path,
    tab: TAB,
    ...rest,
  }) satisfies PaletteEntry;

/** What leads to the platforms, whose setup is no page. */
export function connectEntries(): PaletteEntry[] {
  // Key for `t` and English text in one: Twitch gives the id `action:connect-twitch` and the
  // English label “Connect Twitch Account”.
  const connect = msg('Connect {platform} Account');
  return [
    ...Object.entries(PLATFORMS).map(([platform, more]) =>
      entry(`action:connect-${platform.toLowerCase()}`, msg('Platforms'), {
        label: t(connect, { platform }),
        labelEn: connect.replace('{platform}', platform),
        keywords: `connect login log in sign in auth setup account platform ${more}`.trim(),
      }),
    ),
    entry('action:stream-key', msg('Platforms'), {
      label: t('Stream key'),
      labelEn: 'Stream key',
      keywords: 'add platform rtmp server destination',
    }),
    entry(`action:${TAB}`, msg('Toolbar'), {
      label: t('Platforms'),
      labelEn: 'Platforms',
      keywords: `connections accounts platforms status kofi ko-fi connect setup stream key simulcast multistream restream relay sendaro cloud tips donations ${TIPS}`,
    }),
  ];
}
