/*
 * Lays out the kit's cards, fields, notes, pills and confirming buttons with sample values. A
 * control that should answer sits in a Held, which keeps the value and passes it down together
 * with its setter; the others get a fixed value and an empty handler, so the page gives them the
 * same value whatever is done to them. Nothing is stored by this code, and a reload brings the
 * start values back. The texts are borrowed from the app and often don't fit their control:
 * "Speed" stands over a date picker as well as over a slider.
 */
import { Trash2 } from 'lucide-react';
import {
  CollapsibleCard,
  ColorField,
  ConfirmButton,
  ConnectionStatePill,
  CopyableUrl,
  CopyButton,
  DateTimePicker,
  DockSection,
  DockSwitch,
  DurationInput,
  EditToggle,
  Field,
  FieldColumn,
  ImagePicker,
  InlineInput,
  MutedText,
  Notice,
  PlatformIcon,
  PlatformTogglePills,
  ResetConfirm,
  ResetDefaultsButton,
  SecretInput,
  SectionCard,
  SegmentedControl,
  SelectMenu,
  SliderField,
  StatusPill,
  SwitchRow,
  TagListInput,
  TestModeButton,
  TokenInput,
  WeekdayPicker,
} from '../../../src/components/controls/index.ts';
import { t } from '../../../src/i18n/index.ts';
import { PLATFORM_IDS } from '../../../src/shared/platforms/ids.ts';
import { Held, TOKENS } from './States.tsx';

/**
 * The constant assertion keeps the five words as literal types, where a plain array would be
 * widened to string. Notes draws one Notice for each and uses the word as its key too, so a word
 * may stand here once.
 */
const TONES = ['info', 'success', 'warning', 'danger', 'attention'] as const;
/**
 * Hides the browser's own URL class throughout this module, so new URL(...) can't be used here
 * under that name. It is text for CopyableUrl to show, and this code opens no connection to it.
 */
const URL = 'http://127.0.0.1:14563/?obs=1&profile=just-chatting-late-night';

/**
 * Each Held infers its type from the start value, and the type is spelled out where that would
 * come out too narrow. A bare null would allow nothing but null, so the date says number or null;
 * the platforms start with twitch and kick, and a type made of these two keys would leave no room
 * for tiktok. A bare "start" without a value is JSX for true. Every Held has its own state, so
 * moving one slider leaves the other where it is, though both are labelled "Speed".
 */
export function Settings() {
  // Built in here and not beside TONES, because t would then run on import, which comes before the
  // page has started the language. The three options show three cases: one with a hint, a plain
  // one, and one that is disabled. The value "everyone" has to match the start value of the menu
  // below, or that menu would begin with a value that is not among its options.
  const audience = [
    { value: 'everyone', label: t('Everyone'), hint: t('Your changes are saved.') },
    { value: 'followers', label: t('Followers') },
    { value: 'subs', label: t('Subscribers'), disabled: true },
  ];
  // PlatformTogglePills reports a patch, not the whole record, so it is merged: { twitch, kick }
  // and a patch of { tiktok: true } make three keys, where setting the patch alone would drop the
  // first two. Durations are minutes: 90 is an hour and a half, and the limit of 20160 is 14 days.
  // The finer slider has 40 steps of 0.05 between 0 and 2 and starts on the tenth. The raid text
  // stands in braces as a script string, since in a plain JSX attribute the \n would stay a
  // backslash and an n.
  return (
    <section>
      <h2>Settings</h2>
      <div className="cards">
        <SectionCard
          title={t('Chat overlay')}
          hint={t('Moderators, subscribers and VIPs keep theirs.')}
          hintInline={t('Your changes are saved.')}
        >
          <Held<boolean> start>
            {(on, set) => (
              <SwitchRow
                label={t('Show badges')}
                hint={t('Moderators, subscribers and VIPs keep theirs.')}
                hintInline={t('Moderators, subscribers and VIPs keep theirs.')}
                checked={on}
                onChange={set}
              />
            )}
          </Held>
          <SwitchRow label={t('Read aloud')} checked={false} disabled onChange={() => {}} />
          <Held start="everyone">
            {(value, set) => (
              <Field label={t('Who is read aloud')} hint={t('More info')}>
                <SelectMenu value={value} size="md" options={audience} onChange={set} />
              </Field>
            )}
          </Held>
          <Held start="b">
            {(value, set) => (
              <Field label={t('Message style')}>
                <SegmentedControl
                  value={value}
                  onChange={set}
                  options={[
                    { value: 'a', label: t('Everyone') },
                    { value: 'b', label: t('Followers') },
                    { value: 'c', label: t('Subscribers') },
                    { value: 'd', label: t('Chat overlay') },
                  ]}
                />
              </Field>
            )}
          </Held>
          <Held start={35}>
            {(value, set) => (
              <SliderField label={t('Speed')} value={value} min={0} max={100} suffix="%" onChange={set} />
            )}
          </Held>
          <Held start={0.5}>
            {(value, set) => (
              <SliderField label={t('Speed')} value={value} min={0} max={2} step={0.05} onChange={set} />
            )}
          </Held>
        </SectionCard>

        <SectionCard title={t('Read aloud')}>
          <Held start={['Hydrate', 'Scare me', 'Choose the next song']}>
            {(value, set) => (
              <TagListInput
                label={t('Message style')}
                hint={t('More info')}
                value={value}
                suggestions={['Posture check', 'Pick a map', 'Sing']}
                onChange={set}
              />
            )}
          </Held>
          <Held start={90}>
            {(minutes, set) => (
              <Field label={t('Speed')}>
                <DurationInput minutes={minutes} max={20160} onChange={set} />
              </Field>
            )}
          </Held>
          <Held<number[]> start={[1, 5]}>
            {(days, set) => (
              <Field label={t('Speed')}>
                <WeekdayPicker value={days} onChange={set} />
              </Field>
            )}
          </Held>
          <Held<number | null> start={null}>
            {(at, set) => (
              <Field label={t('Speed')}>
                <DateTimePicker value={at} onChange={set} />
              </Field>
            )}
          </Held>
          <Held start="#25274a">
            {(value, set) => (
              <Field label={t('Message style')} hintInline={t('Your changes are saved.')}>
                <ColorField value={value} placeholder="#25274a" onChange={set} />
              </Field>
            )}
          </Held>
          <div className="line">
            <FieldColumn label={t('Speed')}>
              <input className="ui-input" defaultValue="localhost" />
            </FieldColumn>
            <FieldColumn label={t('Message style')}>
              <input className="ui-input" defaultValue="4455" />
            </FieldColumn>
          </div>
          <InlineInput label={t('Speed')} type="number" value={4455} onChange={() => {}} />
          <InlineInput label={t('Message style')} value="" placeholder="127.0.0.1" onChange={() => {}} />
          <ImagePicker value="" onChange={() => {}} />
        </SectionCard>

        <SectionCard title={t('Connected')}>
          <Held start="">
            {(value, set) => (
              <Field label={t('Message style')} hintInline={t('Your changes are saved.')}>
                <SecretInput saved={value} placeholder="127.0.0.1" onSave={set} />
              </Field>
            )}
          </Held>
          <Held start={'{user} raids with {raidViewers} viewers.\nSay hello!'}>
            {(value, set) => (
              <Field label={t('Read aloud')}>
                <TokenInput multiline tokens={TOKENS} value={value} onChange={set} />
              </Field>
            )}
          </Held>
          <Held<Record<string, boolean>> start={{ twitch: true, kick: true }}>
            {(value, set) => (
              <Field label={t('Everyone')}>
                <PlatformTogglePills
                  keys={['twitch', 'tiktok', 'kick', 'youtube']}
                  disabledKeys={['youtube']}
                  value={value}
                  onChange={patch => set({ ...value, ...patch })}
                />
              </Field>
            )}
          </Held>
        </SectionCard>

        <div className="cards">
          <CollapsibleCard
            title={t('Message style')}
            summary={t('Followers')}
            hint={t('More info')}
            defaultOpen
          >
            <MutedText>{t('Moderators, subscribers and VIPs keep theirs.')}</MutedText>
          </CollapsibleCard>
          <CollapsibleCard title={t('Read aloud')} summary={t('Subscribers')}>
            <MutedText>{t('Followers')}</MutedText>
          </CollapsibleCard>
          <SectionCard>
            <MutedText center>{t('Nothing added yet.')}</MutedText>
          </SectionCard>
          <DockSection
            title={t('Chat overlay')}
            hint={t('More info')}
            action={<EditToggle open onClick={() => {}} />}
          >
            <Held<unknown> start={true}>
              {(value, set) => <DockSwitch value={value} onChange={set} ariaLabel={t('Show badges')} />}
            </Held>
            <DockSection inset title={t('Read aloud')}>
              <MutedText>{t('Your changes are saved.')}</MutedText>
            </DockSection>
          </DockSection>
        </div>
      </div>
    </section>
  );
}

/**
 * The first card draws a Notice for every tone and then "attention" once more with a button as its
 * action, so that tone can be compared with and without one. The second card holds the pills,
 * icons and buttons. All confirm and reset handlers are empty: a confirmed "Delete" removes
 * nothing, and the button stays there to be tried again.
 */
export function Notes() {
  // The two TestModeButtons differ in who keeps the value. The first sits in a Held: its update
  // ignores the key it is given and stores the value under productionMode, so false turns into
  // true once the button reports true. Replacing the whole object is fine there because it has
  // this one field. The second is given true for good, since its update does nothing. The states
  // of the connection pills double as keys, so each may be listed once.
  return (
    <section>
      <h2>Notes, pills and confirming buttons</h2>
      <div className="cards">
        <SectionCard>
          {TONES.map(tone => (
            <Notice key={tone} tone={tone} role="note">
              {t('Twitch asks you to sign in again.')}
            </Notice>
          ))}
          <Notice
            tone="attention"
            role="note"
            action={
              <button type="button" className="ui-btn-secondary ui-btn-sm">
                {t('Connect')}
              </button>
            }
          >
            {t('Twitch asks you to sign in again.')}
          </Notice>
        </SectionCard>
        <SectionCard>
          <div className="line">
            {['connected', 'connecting', 'error', 'idle', 'paused', 'live'].map(state => (
              <ConnectionStatePill key={state} state={state} />
            ))}
            <StatusPill tone="accent">{t('Followers')}</StatusPill>
          </div>
          <div className="line">
            <StatusPill size="lg" tone="success">
              {t('Connected')}
            </StatusPill>
            <StatusPill size="lg" tone="live">
              12:04:31
            </StatusPill>
          </div>
          <div className="line">
            {PLATFORM_IDS.map(id => (
              <PlatformIcon key={id} platform={id} size={20} />
            ))}
            <PlatformIcon platform="elsewhere" size={20} />
          </div>
          <div className="line">
            <CopyButton value="text" />
            <ConfirmButton className="ui-btn-icon" title={t('Delete')} onConfirm={() => {}}>
              <Trash2 size={16} />
            </ConfirmButton>
            <ConfirmButton
              className="ui-btn-secondary"
              confirmContent={t('Click again to confirm')}
              onConfirm={() => {}}
            >
              {t('Delete')}
            </ConfirmButton>
          </div>
          <div className="line">
            <ResetDefaultsButton onReset={() => {}} />
            <ResetConfirm label={t('Reset to defaults')} onConfirm={() => {}} />
          </div>
          <div className="line">
            <Held start={{ productionMode: false }}>
              {(settings, set) => (
                <TestModeButton settings={settings} update={(_, value) => set({ productionMode: value })} />
              )}
            </Held>
            <TestModeButton settings={{ productionMode: true }} update={() => {}} />
          </div>
          <CopyableUrl url={URL} />
        </SectionCard>
      </div>
    </section>
  );
}
