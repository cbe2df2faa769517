/*
 * Lists the optional setup steps that are still open, each with a button to its tab and one that
 * puts it off. One filter serves both the card and the page, which asks it first whether the card
 * has anything to show.
 */
import { Mic, Music, Sparkles } from 'lucide-react';
import type { OnboardingChecklist } from '../../components/onboarding/index.ts';
import { t } from '../../i18n/index.ts';
import { openTab } from '../../services/pageEvents.ts';

/**
 * Needs an entry for each key that the checklist can offer: React throws when the component it
 * should draw is undefined.
 */
const SIGNS = { tts: Mic, songs: Music, alerts: Sparkles, preflight: Sparkles };

/** What the streamer hasn't set up yet, and hasn't put off. */
export const worthSettingUp = ({ optional }: OnboardingChecklist) =>
  optional.filter(({ done, waved, tab }) => !done && !waved && tab);

/**
 * Draws its heading even over an empty list, so the caller checks first. The filter keeps only
 * steps with a tab, which openTab below relies on.
 */
export function WorthSettingUp({ checklist }: { checklist: OnboardingChecklist }) {
  return (
    <section className="ui-card home-worth">
      <h2 className="ui-section-title">{t('Worth setting up')}</h2>
      <ul className="sd-rows">
        {worthSettingUp(checklist).map(({ key, label, line, tab }) => {
          const Sign = SIGNS[key];
          const what = t(label);
          return (
            <li key={key}>
              <Sign size={16} aria-hidden="true" />
              <div>
                <b>{what}</b>
                <p className="sd-hint">{t(line)}</p>
              </div>
              <button type="button" className="ui-btn-secondary ui-btn-sm" onClick={() => openTab(tab!)}>
                {t('Set up')}
              </button>
              <button
                type="button"
                className="ui-btn-ghost ui-btn-sm"
                aria-label={t('Not now: hide {what}', { what })}
                onClick={() => checklist.wave(key)}
              >
                {t('Not now')}
              </button>
            </li>
          );
        })}
      </ul>
    </section>
  );
}
