/*
 * Draws the alert settings and sends each edit either to the box itself or to the `overrides` of
 * the rule being edited. The cards read and change the look through `Edited`, so they need not
 * know which of the two it is. The chosen test and the rule make a sample event, which goes to the
 * preview and to the speech card. Edits are passed up as functions of the newest settings, so one
 * that arrives late does not undo those made meanwhile.
 */
import '../../editor.css';
import { useEffect, useRef, useState } from 'react';
import type { AlertBox, AlertLook } from '#shared/alertRules.ts';
import type { PlatformEvent } from '#shared/records.ts';
import type { AlertVariant } from '#shared/settings/alertBox.ts';
import { DEFAULTS } from '#shared/settings/index.ts';
import { ResetDefaultsButton } from '../../../../components/controls/index.ts';
import { SourceCard } from '../../../../components/look/index.ts';
import { isNewUserWithoutAlerts } from '../../../../components/onboarding/index.ts';
import { t } from '../../../../i18n/index.ts';
import { useConnected } from '../../../../live/useConnected.ts';
import { useLatest } from '../../../../services/useLatest.ts';
import { offerSample } from '../sample.ts';
import { Edited, type RuleProps } from './edited.ts';
import { IllustrationCard } from './IllustrationCard.tsx';
import { AnimationCard, CardCard, LayoutCard, TextCard } from './LookCards.tsx';
import { SoundCard } from './SoundCard.tsx';
import { SpeechCard } from './SpeechCard.tsx';
import { DEFAULT_ALERT, TargetCard } from './TargetCard.tsx';
import { TestBar } from './TestBar.tsx';
import { TestCard } from './TestCard.tsx';
import { firstTest, sampleEvent, type TestChoice } from './testAlert.ts';
import { WhichAlerts } from './WhichAlerts.tsx';

/** What is chosen here is what the preview shows. */
function useSample(event: PlatformEvent) {
  // The channel below is opened once, so its callback has to read the event through this ref. With
  // the event itself, a preview that loads later would be sent the one from the first render.
  const latest = useLatest(event);
  const offer = useRef<ReturnType<typeof offerSample>>(null);
  useEffect(() => {
    offer.current = offerSample(() => latest.current);
    // Closes the channel when the page goes away, so it no longer answers previews.
    return offer.current.stop;
  }, []);
  // Without a dependency list this runs after every render, so the preview hears of each change.
  // It has to stand below the effect that opens the channel, as effects run in order and the first
  // call would otherwise find no offer.
  useEffect(() => offer.current?.tell());
}

export interface AlertBoxSettingsProps {
  cfg: AlertBox;
  /** Given how the newest section changes: a video may arrive long after it was chosen. */
  onChange: (next: (newest: AlertBox) => AlertBox) => void;
  /** Sends what waits to be saved, and answers whether the app has it. */
  saved: () => Promise<boolean>;
  /** What the streaming program is called. */
  app: string;
}

/** Everything about alerts: the look of all of them, and rules that make some different. */
export function AlertBoxSettingsPage({ cfg: box, onChange, saved, app }: AlertBoxSettingsProps) {
  const browser = t('browser source');
  // Holds an id and not the rule, so the rule drawn is taken from the current settings at each
  // render.
  const [target, setTarget] = useState(DEFAULT_ALERT);
  const connected = useConnected();
  // What is connected matters for the first render only. A later connection does not move the
  // choice.
  const [test, setTest] = useState<TestChoice>(() => firstTest(connected));
  // Undefined for the default alert, and also for an id that is no longer in the list. Either way
  // the page then edits the box itself.
  const rule = box.variants.find(({ id }) => id === target);
  const event = sampleEvent(test, rule);
  useSample(event);

  /** Without it in the streaming program, nobody sees what is chosen here. */
  const [isSourceFirst] = useState(isNewUserWithoutAlerts);
  const sourceHint = t('Copy this link and add it in {app} as a {browser} to show alerts on your stream.', {
    app,
    browser,
  });
  // Drawn in one of two places, above the cards or below them. The choice is held in state, so the
  // card does not jump while the page is open.
  const source = (
    <SourceCard address="/?view=alertbox" hint={!isSourceFirst && sourceHint}>
      {isSourceFirst && <p className="sd-hint">{sourceHint}</p>}
    </SourceCard>
  );

  // Replaces whole fields: whoever passes `variants` has to pass the complete list.
  const changeBox = (fields: Partial<AlertBox>) => onChange(newest => ({ ...newest, ...fields }));
  // `next` gets the rule as it is in the newest settings, not as it was drawn, so two quick edits
  // of one rule add up.
  const changeTarget = (next: (old: AlertVariant) => Partial<AlertVariant>) =>
    onChange(newest => ({
      ...newest,
      variants: newest.variants.map(item => (item.id === target ? { ...item, ...next(item) } : item)),
    }));
  const changeRule: RuleProps['changeRule'] = fields => changeTarget(() => fields);
  // For a rule, the fields are merged into its overrides: `{ gap: 8 }` and a change to `{
  // titleSize: 40 }` give `{ gap: 8, titleSize: 40 }`, and the box keeps its own title size.
  const changeLook = (fields: Partial<AlertLook>) =>
    rule ? changeTarget(({ overrides }) => ({ overrides: { ...overrides, ...fields } })) : changeBox(fields);

  // The section is the box with the rule's overrides on top. A field that the rule does not set
  // therefore shows the default alert's value and follows it when that changes.
  return (
    <Edited value={{ section: { ...box, ...rule?.overrides }, change: changeLook }}>
      {isSourceFirst && source}
      <TestCard choice={test} onChoose={setTest} rule={rule} />
      <TargetCard
        box={box}
        changeBox={changeBox}
        rule={rule}
        changeRule={changeRule}
        choice={test}
        onEdit={setTarget}
      />
      {!rule && <WhichAlerts box={box} changeBox={changeBox} browser={browser} />}
      <LayoutCard />
      <TextCard />
      <SoundCard box={box} />
      <SpeechCard event={event} />
      <AnimationCard />
      <IllustrationCard />
      <CardCard />
      {rule ? (
        <button type="button" className="ui-btn-secondary" onClick={() => changeRule({ overrides: {} })}>
          {t('Reset this rule')}
        </button>
      ) : (
        // Which of two sources shows supporters is no look: another answer would show them twice, or not at all.
        <ResetDefaultsButton
          question={box.variants.length > 0 ? t('Click again to reset and to delete every rule') : undefined}
          onReset={() =>
            onChange(({ combinedSupporterEvents }) => ({
              ...DEFAULTS.settings.alertBoxOverlay,
              combinedSupporterEvents,
            }))
          }
        />
      )}
      {!isSourceFirst && source}
      <TestBar choice={test} rule={rule} saved={saved} />
    </Edited>
  );
}
