/*
 * Adds up the viewers of the platforms that are live, from the shared live state, and lists them
 * with the largest first. Live platforms without a usable count are only named below.
 */
import { PlatformIcon } from '../../../components/controls/index.ts';
import { formatList } from '../../../i18n/formatList.ts';
import { formatNumber, t } from '../../../i18n/index.ts';
import { useLive } from '../../../live/index.tsx';
import { platformName } from '../formats.ts';

/** How many watch on each platform; nothing while none tells. */
export function WatchingNow() {
  const platforms = Object.entries(useLive('liveState', state => state?.platforms) ?? {}).filter(
    ([, { live }]) => live,
  );
  // Some only ever tell that their chat is open.
  const isCounted = ([, { source, viewerCount }]: (typeof platforms)[number]) =>
    source === 'stream' || viewerCount > 0;
  // A source of 'stream' counts even with 0 viewers; any other source needs a number above 0.
  // filter has already copied the entries, so sorting leaves the live state untouched.
  const counted = platforms
    .filter(isCounted)
    .sort(([, one], [, other]) => other.viewerCount - one.viewerCount);
  const silent = platforms.filter(one => !isCounted(one)).map(([platform]) => platformName(platform));
  // Also hides the names of the silent platforms, since a total of 0 would look like a real count.
  if (counted.length === 0) return null;
  const total = counted.reduce((sum, [, { viewerCount }]) => sum + viewerCount, 0);
  return (
    <div className="overview-watching">
      <span className="sd-hint">{t('Watching now')}</span>
      <strong>{formatNumber(total)}</strong>
      <ul>
        {counted.map(([platform, { viewerCount }]) => (
          <li key={platform}>
            <PlatformIcon platform={platform} size={14} isNamed />
            <span>{platformName(platform)}</span>
            <b>{formatNumber(viewerCount)}</b>
          </li>
        ))}
      </ul>
      {silent.length > 0 && (
        <p className="sd-hint">{t('{platforms}: no viewer count', { platforms: formatList(silent) })}</p>
      )}
    </div>
  );
}
