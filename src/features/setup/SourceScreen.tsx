/*
 * Draws the screen on which the streamer picks a source and then continues or skips. The pick
 * doesn't pass through here: StreamSourceChooser writes it to the relay setting, and this screen
 * reads the same setting, so the listed steps and the picture follow it. Continuing, skipping and
 * the report of a pick all go to the shared checklist.
 */
import { t } from '../../i18n/index.ts';
import { useSetting } from '../../live/index.tsx';
import { useStreamAppWords } from '../../live/useStreamAppWords.ts';
import { BeginHeading } from './BeginHeading.tsx';
import { useSetupChecklist } from './checklist.tsx';
import { StreamSourceChooser } from './StreamSourceChooser.tsx';
import { streamSourceOf } from './source.ts';
import { SetupWelcomePicture } from './WelcomePicture.tsx';

/** What the streamer streams with decides what the steps say. */
export function SourceScreen() {
  const { touch, chooseSource, skip } = useSetupChecklist();
  // Derived from the setting and not kept as state, so it can't differ from what the chooser
  // marks. For 'phone' the second listed step changes, and so do the scene and the first perk in
  // the picture.
  const isPhone = streamSourceOf(useSetting('relay')) === 'phone';
  const { name: app } = useStreamAppWords();
  return (
    <>
      <BeginHeading>
        {t("Every platform's chat, alerts and stream in one app. Setup takes about two minutes.")}
      </BeginHeading>
      <div className="begin-columns">
        <section className="ui-card begin-card">
          <div>
            <h3>{t('What do you stream with?')}</h3>
            <p className="sd-hint">{t('Pick the app on your computer, or your phone.')}</p>
          </div>
          <StreamSourceChooser onPick={touch} />
          <div>
            <h4 className="ui-label">{t('Then three short steps')}</h4>
            <ol className="sd-steps">
              <li>{t('Connect where you stream')}</li>
              <li>{isPhone ? t('Go live from your phone') : t('Add the chat overlay to {app}', { app })}</li>
              <li>{t('See it work')}</li>
            </ol>
          </div>
          <div className="sd-line">
            <button type="button" className="ui-btn" onClick={chooseSource}>
              {t('Continue')}
            </button>
            <button type="button" className="ui-btn-ghost" onClick={skip}>
              {t('Skip and look around')}
            </button>
          </div>
        </section>
        <SetupWelcomePicture isPhone={isPhone} />
      </div>
    </>
  );
}
