/*
 * Shows a newcomer a small stream picture whose sample chat keeps moving, with the platforms and
 * the perks below it. A single counter drives the chat: each tick raises it, and the visible rows
 * are a window on the sample list that ends at the counter and wraps around. The source only
 * changes some of the words.
 */
import { BellRing, type LucideIcon, MessagesSquare, RadioTower } from 'lucide-react';
import { useState } from 'react';
import { msg } from '#shared/msg.ts';
import type { PlatformId } from '#shared/platforms/ids.ts';
import { PlatformIcon } from '../../components/controls/index.ts';
import { prefersReducedMotion } from '../../components/motion/index.ts';
import { t } from '../../i18n/index.ts';
import { usePoll } from '../../services/usePoll.ts';
import { StreamPicture } from './StreamPicture.tsx';
import { WELCOME_SAMPLE_CHAT } from './samples.ts';

const WELCOME_PLATFORMS: readonly PlatformId[] = [
  ...(['twitch', 'youtube', 'tiktok', 'kick', 'instagram', 'facebook'] as const),
];
const NEXT_LINE_MS = 2400;
const SHOWN = 4;

/**
 * `phoneText` takes the place of `text` when the source is a phone. A perk without one reads the
 * same for all sources.
 */
const PERKS: readonly { icon: LucideIcon; title: string; text: string; phoneText?: string }[] = [
  {
    icon: MessagesSquare,
    title: msg('Every chat in one place'),
    text: msg('One overlay on your stream for all your platforms.'),
    phoneText: msg('Read and answer them all here while you stream from your phone.'),
  },
  {
    icon: RadioTower,
    title: msg('Go live everywhere at once'),
    text: msg('Send one stream and it reaches them all.'),
  },
  {
    icon: BellRing,
    title: msg('Alerts from every platform'),
    text: msg('Subs, gifts, raids and tips in one alert box.'),
  },
];

/** What a newcomer gets for their two minutes. */
export function SetupWelcomePicture({ isPhone }: { isPhone: boolean }) {
  // One fewer than SHOWN, so the first tick adds a row and only later ones push the oldest out.
  const [count, setCount] = useState(3);
  // Whoever prefers reduced motion gets null in place of the interval.
  usePoll(() => setCount(count + 1), prefersReducedMotion() ? null : NEXT_LINE_MS, { atOnce: false });
  // At 3 this is 0 and three rows show. At 9 it is 5, so the rows are samples 5, 6, 7 and, with
  // eight samples, 0 again.
  const first = Math.max(0, count - SHOWN);
  // The id comes from the running number and not from the place in the sample list. Rows that stay
  // keep their key from tick to tick, and a sample that comes round again counts as a new row:
  // sample 0 is 'sc0' at first and 'sc8' later.
  const lines = Array.from({ length: count - first }, (_, at) => ({
    ...WELCOME_SAMPLE_CHAT[(first + at) % WELCOME_SAMPLE_CHAT.length]!,
    id: `sc${first + at}`,
  }));
  return (
    <section className="begin-welcome" aria-label={t('What Sendaro does')}>
      <StreamPicture
        label={t('A stream with chat from Twitch, YouTube, TikTok and Kick in one overlay')}
        lines={lines}
      >
        <span className="begin-live">{t('LIVE')}</span>
        <span className="begin-scene">{isPhone ? t("Your phone's camera") : t('Your game or camera')}</span>
      </StreamPicture>
      <p className="begin-platforms">
        {WELCOME_PLATFORMS.map(id => (
          <PlatformIcon key={id} platform={id} size={20} isNamed />
        ))}
        <span>{t('Twitch, YouTube, TikTok, Kick and more, together')}</span>
      </p>
      <ul className="begin-perks">
        {PERKS.map(({ icon: Icon, title, text, phoneText }) => (
          <li key={title}>
            <Icon size={18} aria-hidden="true" />
            <div>
              <b>{t(title)}</b>
              <p className="sd-hint">{t((isPhone && phoneText) || text)}</p>
            </div>
          </li>
        ))}
      </ul>
    </section>
  );
}
