/*
 * Draws how a total is split among platforms, one bar for each. PlatformShares sorts the counts,
 * turns them into shares of their sum and gives each to a ShareRow. With nothing to count it draws
 * itself again with SAMPLE inside a faded example.
 */
import './parts.css';
import type { ReactNode } from 'react';
import { SampleEmpty } from '../../../components/page/index.ts';
import { formatNumber, t } from '../../../i18n/index.ts';
import { platformDescriptor } from '../../../theme/platforms.ts';
import { percentText, platformName } from '../formats.ts';
import { PlatformMark } from './PlatformMark.tsx';

interface ShareRowProps {
  /**
   * Picks the logo, the name and the bar's colour. A platform without a colour leaves --own unset,
   * so the stylesheet decides.
   */
  platform: string;
  /** From 0 to 1. */
  share: number;
  note?: ReactNode;
  children?: ReactNode;
}

/** A platform's part of the whole, as a bar in its colour. */
export const ShareRow = ({ platform, share, note, children }: ShareRowProps) => (
  <li className="stats-share">
    <PlatformMark platform={platform} size={16} isNamed />
    <b>{platformName(platform)}</b>
    <span className="sd-hint">{note}</span>
    <span className="stats-share-value">{children}</span>
    <i
      style={{ '--share': `${share * 100}%`, '--own': platformDescriptor(platform).color ?? undefined }}
      data-empty={share === 0 || undefined}
    />
  </li>
);

/**
 * Adds up to 200, so the example reads 60%, 30% and 10%. The sum must stay above zero:
 * PlatformShares draws this when its own total is zero, and would otherwise call itself without
 * end.
 */
const SAMPLE = { twitch: 120, youtube: 60, tiktok: 20 };

interface PlatformSharesProps {
  counts: Readonly<Record<string, number>>;
  empty?: string;
}

/** What each platform brought, most first. */
export function PlatformShares({
  counts,
  empty = t('No chat yet. This shows how many messages came from each site.'),
}: PlatformSharesProps) {
  // Object.entries makes a new array, so sorting in place leaves the caller's counts alone.
  const rows = Object.entries(counts).sort(([, a], [, b]) => b - a);
  const total = rows.reduce((sum, [, count]) => sum + count, 0);
  // True for no platforms and for platforms that all have zero. It also keeps the division below
  // from giving NaN.
  if (total === 0) {
    return (
      <SampleEmpty text={empty}>
        <PlatformShares counts={SAMPLE} />
      </SampleEmpty>
    );
  }
  return (
    <ul className="sd-stack">
      {rows.map(([platform, count]) => (
        <ShareRow key={platform} platform={platform} share={count / total}>
          {formatNumber(count)} · {percentText(count / total)}
        </ShareRow>
      ))}
    </ul>
  );
}
