/*
 * Draws the three setup steps beside a preview and decides whose turn it is. Nearly all of its
 * state is derived while drawing: connections come from the `platforms` prop, the overlay and test
 * steps from the shared checklist, and the source from the relay setting. Out of these comes one
 * active number, which is compared with the number of each row. Kept locally are a name to type
 * again, which goes down to ConnectStep and is cleared by its callback, and whether the overlay
 * step was put off. The source decides which form step 2 takes, yet both forms tick by the same
 * checklist entry.
 */
import { useState } from 'react';
import { streamAppById } from '#shared/streamApps/index.ts';
import { t } from '../../i18n/index.ts';
import { useAppWindow, useSetting } from '../../live/index.tsx';
import { useStreamAppWords } from '../../live/useStreamAppWords.ts';
import { tell } from '../../services/pageEvents.ts';
import { BeginHeading } from './BeginHeading.tsx';
import { useSetupChecklist } from './checklist.tsx';
import type { FirstRunProps } from './FirstRunSetup.tsx';
import { labelsOf, misspeltOf, type SetupPlatform, usableOf } from './platforms.ts';
import { SetupPreview } from './SetupPreview.tsx';
import { SetupStepRow } from './StepRow.tsx';
import { streamingWith } from './source.ts';
import { BotNote } from './steps/BotNote.tsx';
import { ConnectStep, type Fix } from './steps/ConnectStep.tsx';
import type { NamedPlatform } from './steps/NameForm.tsx';
import { OverlayStep } from './steps/OverlayStep.tsx';
import { PhoneStep } from './steps/PhoneStep.tsx';
import { TestMessageStep } from './steps/TestStep.tsx';

/**
 * Words the phone step by `phoneApp`. A value other than 'app' and 'own' counts as not chosen yet,
 * which includes the one that the step's Change link writes.
 */
function usePhoneWords(usable: readonly SetupPlatform[]) {
  const { phoneApp } = useSetting('relay');
  if (phoneApp === 'app') return t('With a streaming app, through Sendaro Cloud');
  if (phoneApp !== 'own') return t("Your platform's own app, or a streaming app");
  // A platform is named only if it is the sole usable one. With just TikTok connected the line
  // speaks of the TikTok app; with none, or with two, it speaks of each platform's own app.
  const [only] = usable;
  return only && usable.length === 1
    ? t('In the {platform} app. Your chat shows here.', { platform: only.label })
    : t("In each platform's own app. Your chat shows here.");
}

/** Three steps, each of which ticks itself. */
export function StepsScreen({ platforms, chat, lines, isOnAir, onGuide }: FirstRunProps) {
  const { updateSetting } = useAppWindow();
  const checklist = useSetupChecklist();
  const { core, overlays, phone: isPhone, touch, skip, changeSource } = checklist;
  const relay = useSetting('relay');
  const { name: app } = useStreamAppWords();
  // While this is set, step 1 stays open even if it is done, and the line about the misspelt name
  // is hidden, since the form for it is already showing.
  const [fix, setFix] = useState<Fix | null>(null);
  // Lives only as long as this component. After a remount it is false again, so step 2 gets its
  // turn back if the overlay is still missing.
  const [isDeferred, setDeferred] = useState(false);
  // Both ways to the guide, the link in the note and the one inside PhoneStep, use this function,
  // so neither can open it without marking it in the checklist.
  function openGuide() {
    checklist.markPhoneGuide();
    onGuide();
  }

  const usable = usableOf(platforms);
  // Gives the first match only, so with two misspelt names the second one shows up after the first
  // is put right.
  const misspelt = misspeltOf(platforms);
  // Rejected names don't count as usable, so a streamer whose only name is misspelt stays at step
  // 1.
  const isConnected = usable.length > 0;
  // A key that `core` doesn't hold counts as not done.
  const isDone = (key: string) => core.some(step => step.key === key && step.done);
  const hasOverlay = isDone('overlay');
  // Connecting comes first, whatever else is done. With a usable platform but no overlay it is 2,
  // and an overlay or a deferral makes it 3. It stays 3 after the test as well; the row then folds
  // because it is done, not because its turn is over.
  const active = !isConnected ? 1 : hasOverlay || isDeferred ? 3 : 2;
  // Called for every source although only the phone row shows the words: it is a hook, and calling
  // it under a condition would break React's order of hooks when the source changes.
  const phoneWords = usePhoneWords(usable);

  function overlayWords() {
    if (!hasOverlay) {
      return isDeferred
        ? t('Skipped for now. The Setup pill keeps it for you.')
        : t('Copy one link, paste it once');
    }
    // The strongest sign comes first. `inObs` lets the line name the app, `overlays.chat` alone
    // speaks only of a browser source, and if the step is done with neither, it just says that it
    // was marked.
    if (overlays.inObs) return t('Showing in {app}', { app });
    return overlays.chat ? t('Loaded in a browser source') : t('Marked as added');
  }

  // A function that returns an element, not a component. A component declared in here would be a
  // new type on each render, so React would remount the button and it would lose the focus.
  const link = (label: string, onClick: () => void) => (
    <button type="button" className="sd-link" onClick={onClick}>
      {label}
    </button>
  );
  return (
    <>
      <BeginHeading>
        {t('Three steps, about two minutes. Each one checks itself, so you always know it worked.')}
      </BeginHeading>
      <p className="begin-with">
        {t('Streaming with {app}', { app: streamingWith(relay) })} {link(t('Change'), changeSource)}
      </p>
      <div className="begin-columns">
        <section className="ui-card begin-card" aria-label={t('Setup steps')}>
          <ol className="begin-steps">
            <SetupStepRow
              number={1}
              title={t('Connect where you stream')}
              sub={labelsOf(usable) || t('About 30 seconds')}
              isDone={isConnected}
              isActive={active === 1}
              isOpen={fix !== null}
              aside={isConnected && link(t('Add another'), () => tell('sendaro:open-connections'))}
              note={
                <>
                  {misspelt && !fix && (
                    <p
                      className={isConnected ? 'sd-hint' : 'begin-error'}
                      role={isConnected ? undefined : 'alert'}
                    >
                      {isConnected
                        ? t('{platform} did not recognise that name, so its chat is left out for now.', {
                            platform: misspelt.label,
                          })
                        : t('{platform} did not recognise that name. Check the spelling.', {
                            platform: misspelt.label,
                          })}{' '}
                      {link(t('Fix it'), () => {
                        touch();
                        const { key, name } = misspelt;
                        // These two can be put right in the form inside step 1. Any other platform
                        // opens in the connections dialog instead.
                        if (key === 'tiktok' || key === 'kick') {
                          // The count goes into the key of the name form. If a form for TikTok is
                          // open already, its key changes from 'tiktok undefined' to 'tiktok 1',
                          // so it mounts anew and starts with the misspelt name.
                          setFix(old => ({
                            platform: key as NamedPlatform,
                            name,
                            times: (old?.times ?? 0) + 1,
                          }));
                        } else tell('sendaro:open-connections', { platform: key });
                      })}
                    </p>
                  )}
                  <BotNote />
                </>
              }
            >
              <ConnectStep fix={fix} onFixed={() => setFix(null)} />
            </SetupStepRow>
            {isPhone ? (
              <SetupStepRow
                number={2}
                title={t('Go live from your phone')}
                sub={phoneWords}
                isDone={hasOverlay}
                isActive={active === 2}
                aside={
                  relay.phoneApp !== '' &&
                  link(t('Change'), () => updateSetting('relay', old => ({ ...old, phoneApp: '' })))
                }
                note={hasOverlay && relay.phoneApp === 'app' && link(t('Open the Setup guide'), openGuide)}
              >
                <PhoneStep usable={usable} onGuide={openGuide} />
              </SetupStepRow>
            ) : (
              <SetupStepRow
                number={2}
                title={t('Add the chat overlay to {app}', { app })}
                sub={overlayWords()}
                isDone={hasOverlay}
                isActive={active === 2}
                aside={!hasOverlay && isDeferred && link(t('Do it now'), () => setDeferred(false))}
              >
                <OverlayStep
                  app={app}
                  onDefer={() => {
                    touch();
                    // Moves the turn to step 3 but leaves step 2 unticked. Its row folds, says
                    // that it was skipped, and offers the link that takes this back.
                    setDeferred(true);
                  }}
                />
              </SetupStepRow>
            )}
            <SetupStepRow
              number={3}
              title={t('See it work')}
              sub={isDone('test') ? t('A test message came through') : t('Send yourself a message')}
              isDone={isDone('test')}
              isActive={active === 3}
            >
              <TestMessageStep
                app={app}
                isPhone={isPhone}
                hasOverlay={hasOverlay}
                usable={usable}
                lines={lines}
                isOnAir={isOnAir}
              />
            </SetupStepRow>
          </ol>
          <footer className="begin-foot">
            <p className="sd-hint">
              {t('Nothing here is lost. Skip it and the Setup pill at the top keeps what is left.')}
            </p>
            <button type="button" className="ui-btn-ghost ui-btn-sm" onClick={skip}>
              {t('Skip and look around')}
            </button>
          </footer>
        </section>
        <SetupPreview
          chat={chat}
          usable={usable}
          app={isPhone ? '' : streamAppById(relay.ingestApp).id === 'other' ? t('Streaming app') : app}
          hasOverlay={hasOverlay}
        />
      </div>
    </>
  );
}
