import type { LucideIcon } from 'lucide-react';
import type { ReactNode } from 'react';
import type { PlatformId } from '#shared/platforms/ids.ts';
import { PlatformIcon } from '../../../components/controls/index.ts';
import { useCountUp } from '../../../components/motion/index.ts';
import { formatNumber, t, tp } from '../../../i18n/index.ts';
import { useLive } from '../../../live/index.tsx';

const COUNT_MS = 600;
const LEAST_COUNTED = 0.05;

interface CountingProps {
  value: number;
  from?: number;
  write?: (value: number) => string;
}

/** A number that moves to each new value. */
export const Counting = ({ value, from, write = formatNumber }: CountingProps) =>
  write(useCountUp(value, { ms: COUNT_MS, from, least: LEAST_COUNTED }));

interface CountUpStatProps {
  value: number;
  label: string;
  /** What is counted, where the label leaves that open. */
  tip?: string;
}

export const CountUpStat = ({ value, label, tip }: CountUpStatProps) => (
  <div className="home-stat" title={tip}>
    <b>
      <Counting value={value} from={0} />
    </b>
    <span>{label}</span>
  </div>
);

interface ViewerCountProps {
  platform: PlatformId;
  live: boolean;
  viewerCount: number;
  chattersTotal: number;
  /** The platform hasn't answered for a while. */
  stale?: boolean;
}

export function ViewerCountLine({ platform, live, viewerCount, chattersTotal, stale }: ViewerCountProps) {
  // After a restart the app still knows where the stream runs, and nobody may have counted its viewers yet.
  const isLive = useLive('liveState', state => state?.platforms[platform]?.live === true);
  return (
    <p className="home-viewers">
      <b>
        <Counting value={viewerCount} />
      </b>{' '}
      {tp(viewerCount, 'viewer', 'viewers')}
      {(stale || (isLive && !live)) && (
        <span
          className="sd-hint"
          title={t("The platform hasn't answered for a bit, so this count may be out of date.")}
        >
          {t('Updating...')}
        </span>
      )}
      <span className="home-live-dot" data-live={isLive || undefined}>
        {isLive ? t('Live') : t('Offline')}
      </span>
      <span className="home-chatters">
        {formatNumber(chattersTotal)} {tp(chattersTotal, 'chatter', 'chatters')}
      </span>
    </p>
  );
}

interface HomeListBlockProps {
  title: string;
  /** What stands there while nobody does. */
  empty: string;
  rows: readonly { name: ReactNode; value: ReactNode }[];
  /** Each has a place, the first one above all others. */
  isRanked?: boolean;
}

export const HomeListBlock = ({ title, empty, rows, isRanked }: HomeListBlockProps) => (
  <div>
    <h3 className="ui-label">{title}</h3>
    {rows.length === 0 && <p className="sd-hint">{empty}</p>}
    <ol className="home-ranks">
      {rows.map(({ name, value }, place) => (
        <li key={place}>
          {isRanked && <span className="home-place">{formatNumber(place + 1)}</span>}
          <span translate="no">{name}</span>
          <span>{value}</span>
        </li>
      ))}
    </ol>
  </div>
);

export interface StatRow {
  key: string;
  name: string;
  /** Where somebody of the same name stands beside them. */
  platform?: string | false;
  value: string;
  /** Struck through. */
  isOff?: boolean;
  control?: ReactNode;
}

interface StatListProps {
  icon: LucideIcon;
  title: string;
  empty: string;
  rows: readonly StatRow[];
  /** What these are of all that there are. */
  note?: string | false;
}

export const StatList = ({ icon: Icon, title, empty, rows, note }: StatListProps) => (
  <section className="home-stat-list" aria-label={title}>
    <h3>
      <Icon size={14} aria-hidden="true" />
      {title}
    </h3>
    {rows.length === 0 && <p className="sd-hint">{empty}</p>}
    <ul>
      {rows.map(({ key, name, platform, value, isOff, control }) => (
        <li key={key} data-off={isOff || undefined}>
          {platform && <PlatformIcon platform={platform} size={12} />}
          <b translate="no">{name}</b>
          <span>{value}</span>
          {control}
        </li>
      ))}
    </ul>
    {note && <p className="sd-hint">{note}</p>}
  </section>
);
