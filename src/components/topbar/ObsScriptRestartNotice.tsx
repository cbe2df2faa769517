/*
 * Tells the streamer in the top bar that OBS still runs older scripts than the installed ones. The
 * list comes from useUpdates; each script gets a row with both versions, the way to reload it and
 * a link to its notes, and the foot links to all release notes. It has no state of its own, so it
 * goes away once the list is empty.
 */
import { RefreshCw } from 'lucide-react';
import { t } from '../../i18n/index.ts';
import { NotesLink } from '../updates/NotesLink.tsx';
import { useUpdates } from '../updates/useUpdates.ts';
import { BarLabel, BarPopover } from './BarPopover.tsx';

/** OBS keeps a script as it was when OBS started. */
export function ObsScriptRestartNotice() {
  const [updates] = useUpdates();
  // Covers both cases without a notice: updates that aren't known yet, and a list with no scripts
  // in it.
  if (!updates?.scripts.length) return null;
  const { scripts, changelog } = updates;
  return (
    <BarPopover
      label={t('Updates')}
      title={t("What's new")}
      ariaLabel={t('Restart OBS')}
      face={
        <>
          <RefreshCw size={14} aria-hidden="true" />
          <BarLabel long={t('Restart OBS')} short="OBS" />
        </>
      }
    >
      {() => (
        <>
          <ul className="bar-rows">
            {scripts.map(({ id, name, loaded, version, file, notes }) => (
              <li key={id} className="bar-problem">
                <b>{t('OBS runs an older {name}', { name })}</b>
                <p className="sd-hint">
                  {t(
                    'OBS has {loaded} loaded; {version} is installed. Restart OBS to load it, or in OBS: Tools → Scripts, select {file} and press the reload button.',
                    { loaded, version, file },
                  )}
                </p>
                <NotesLink href={notes}>{t("What's new in {version}", { version })}</NotesLink>
              </li>
            ))}
          </ul>
          <div className="bar-foot">
            <NotesLink href={changelog}>{t('All release notes')}</NotesLink>
          </div>
        </>
      )}
    </BarPopover>
  );
}
