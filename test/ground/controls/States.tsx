/*
 * Draws a table of controls, one row for each and one column for each state, and supplies the
 * sheet's other sections with Held and two sample lists. Row calls its child function once per
 * column with flags for that column, and the function returns the control to show. For plain
 * buttons, button builds such a function; the other rows write theirs in place. Where a cell uses
 * Held, its value belongs to that cell alone, so changing the slider in one column leaves the
 * other four as they are.
 */
import { Trash2 } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import {
  Checkbox,
  ColorInput,
  ColorPicker,
  ComboInput,
  ImageButtonPicker,
  NumberBox,
  SecretInput,
  SegmentedControl,
  SelectMenu,
  SliderField,
  Switch,
  TogglePill,
  type Token,
  TokenInput,
} from '../../../src/components/controls/index.ts';
import { LogoMark } from '../../../src/components/motion/index.ts';
import { t } from '../../../src/i18n/index.ts';

/**
 * The order matters. Row sets disabled for index 3 and last for index 4, and finds "Hover" and
 * "Focus" by their text. A new state put in before "Disabled" would shift both flags to the wrong
 * column. The texts are also the headings and the keys.
 */
const STATES = ['At rest', 'Hover', 'Focus', 'Disabled', 'Busy or error'] as const;

interface State {
  /**
   * True in the fourth column alone. The first three columns get the same flags and differ only by
   * data-force.
   */
  disabled: boolean;
  /**
   * True in the fifth column, where each row decides what it means: busy for buttons, loading for
   * switches, invalid for the text and number fields, no choice for the menu. Rows that have no
   * such state leave it out.
   */
  last: boolean;
}

/**
 * "Raids" is also the start value of the "Own or known" row, so that field begins with an entry
 * from its list.
 */
export const GROUPS = ['Raids', 'Lights', 'Sounds', 'Everything that happens when somebody raids at night'];
/**
 * Shared by the token fields of all sections, hence read-only. The entries differ in shape on
 * purpose of the samples: some have no platforms, one has an empty list, others name one or
 * several, and the last is partial, a beginning that ends in a dot and still needs a name.
 */
export const TOKENS: readonly Token[] = [
  { tok: 'user', desc: 'Display name' },
  { tok: 'userName', desc: 'Login (lowercase)' },
  { tok: 'isVip', desc: 'true / false', platforms: ['twitch'] },
  {
    tok: 'value',
    desc: 'Bits / sub months / gift count / superchat $',
    platforms: ['twitch', 'tiktok', 'youtube'],
  },
  { tok: 'obsScene', desc: 'OBS scene now on program', platforms: [] },
  { tok: 'user.var.', desc: 'Per-user variable (append name)', partial: true },
];

/** The browser is told to draw the columns "Hover" and "Focus" as such (see shots.ts). */
function Row({ name, children }: { name: string; children: (state: State) => ReactNode }) {
  // A fragment, so the name and its five cells become direct children of the card, six for each
  // row, just like the empty corner and the five headings. A wrapper would make one child of them.
  // For the columns without an entry the lookup gives undefined, and React then leaves data-force
  // out altogether.
  return (
    <>
      <b>{name}</b>
      {STATES.map((state, index) => (
        <div key={state} className="cell" data-force={{ Hover: 'hover', Focus: 'focus' }[state as string]}>
          {children({ disabled: index === 3, last: index === 4 })}
        </div>
      ))}
    </>
  );
}

/** Keeps what is chosen in a sample, as a page would. */
export function Held<Value>({
  start,
  children,
}: {
  /**
   * Read when the sample first appears; a different start in a later render changes nothing. It
   * must not be a function, which useState would call instead of keeping.
   */
  start: Value;
  /**
   * The setter replaces the whole value, so a child that gets only a part has to merge it first.
   */
  children: (value: Value, set: (value: Value) => void) => ReactNode;
}) {
  const [value, set] = useState(start);
  // Called as a plain function during the render and returned as it is, so Held adds no element of
  // its own around the sample.
  return children(value, set);
}

/**
 * Takes look and label first and gives back the function that Row calls for every cell. In the
 * last column the mark appears in front of the label, and the button is announced as busy but can
 * still be pressed.
 */
const button = (look: string, label: string) => (state: State) => (
  <button type="button" className={look} disabled={state.disabled} aria-busy={state.last}>
    {state.last && <LogoMark />}
    {label}
  </button>
);

export function States() {
  // Built during the render because t needs the language to have started. The menu and the
  // segments both start with "md"; in the last column the menu is given null and the segments an
  // empty string, neither of which is in this list.
  const sizes = [
    { value: 'sm', label: t('Small') },
    { value: 'md', label: t('Medium') },
    { value: 'lg', label: t('Large') },
  ];
  // A column's flags don't change, so start values may depend on them: the toggle pill starts on
  // in four columns and off in the last. Writing "last || undefined" leaves aria-invalid out where
  // it doesn't apply, instead of setting it to false. The last color has eight digits, and the
  // picker gets the first seven characters: "#7c6cff80" becomes "#7c6cff", while the input beside
  // it shows all of it. Both write to the same value, so a choice in one reaches the other.
  return (
    <section>
      <h2>States</h2>
      <div className="ui-card states">
        <b />
        {STATES.map(state => (
          <b key={state}>{state}</b>
        ))}
        <Row name="Primary">{button('ui-btn', t('Save changes'))}</Row>
        <Row name="Secondary">{button('ui-btn-secondary', t('Edit'))}</Row>
        <Row name="Ghost">{button('ui-btn-ghost', t('Close'))}</Row>
        <Row name="Danger">{button('ui-btn-danger', t('Delete'))}</Row>
        <Row name="Small">{button('ui-btn-secondary ui-btn-sm', t('Copy'))}</Row>
        <Row name="Icon">
          {({ disabled, last }) => (
            <button
              type="button"
              className="ui-btn-icon"
              aria-label="Delete"
              disabled={disabled}
              aria-busy={last}
            >
              {last ? <LogoMark size={16} /> : <Trash2 size={16} />}
            </button>
          )}
        </Row>
        <Row name="Switch, on">
          {({ disabled, last }) => (
            <Switch checked loading={last} disabled={disabled} ariaLabel="On" onChange={() => {}} />
          )}
        </Row>
        <Row name="Switch, off">
          {({ disabled, last }) => (
            <Held start={false}>
              {(on, set) => (
                <Switch checked={on} loading={last} disabled={disabled} ariaLabel="Off" onChange={set} />
              )}
            </Held>
          )}
        </Row>
        <Row name="Checkbox">
          {({ disabled }) => (
            <span className="line">
              <Held<boolean> start>
                {(on, set) => (
                  <Checkbox
                    checked={on}
                    disabled={disabled}
                    aria-label="Ticked"
                    onChange={event => set(event.target.checked)}
                  />
                )}
              </Held>
              <Checkbox checked={false} disabled={disabled} aria-label="Not ticked" onChange={() => {}} />
            </span>
          )}
        </Row>
        <Row name="Toggle pill">
          {({ disabled, last }) => (
            <Held<boolean> start={!last}>
              {(on, set) => (
                <TogglePill label="Kick" platform="kick" checked={on} disabled={disabled} onChange={set} />
              )}
            </Held>
          )}
        </Row>
        <Row name="Text">
          {({ disabled, last }) => (
            <input
              className="ui-input"
              aria-label="Text"
              aria-invalid={last || undefined}
              disabled={disabled}
              placeholder={t('Message style')}
            />
          )}
        </Row>
        <Row name="Secret, saved">
          {({ disabled, last }) => (
            <Held start={last ? 'typed-key' : ''}>
              {(value, set) => (
                <SecretInput
                  ariaLabel="API key"
                  saved
                  disabled={disabled || last}
                  value={value}
                  onChange={set}
                />
              )}
            </Held>
          )}
        </Row>
        <Row name="Secret by itself">
          {({ disabled, last }) => (
            <Held start="•••••••• saved">
              {(value, set) => (
                <SecretInput
                  ariaLabel="Password"
                  saved={last ? '' : value}
                  placeholder={t('Message style')}
                  disabled={disabled}
                  onSave={set}
                />
              )}
            </Held>
          )}
        </Row>
        <Row name="Text with tokens">
          {({ disabled, last }) => (
            <Held start={last ? '' : 'Hi {user}!'}>
              {(value, set) => (
                <TokenInput
                  ariaLabel="Reply"
                  tokens={TOKENS}
                  placeholder={t('Message style')}
                  value={value}
                  disabled={disabled}
                  onChange={set}
                />
              )}
            </Held>
          )}
        </Row>
        <Row name="Own or known">
          {({ disabled, last }) => (
            <Held start={last ? '' : 'Raids'}>
              {(value, set) => (
                <ComboInput
                  ariaLabel="Group"
                  options={GROUPS}
                  placeholder={t('Message style')}
                  value={value}
                  disabled={disabled}
                  onChange={set}
                />
              )}
            </Held>
          )}
        </Row>
        <Row name="Number">
          {({ disabled, last }) => (
            <Held<string | number> start={24}>
              {(value, set) => (
                <NumberBox
                  aria-label="Number"
                  aria-invalid={last || undefined}
                  value={value}
                  disabled={disabled}
                  onChange={event => set(event.target.value)}
                />
              )}
            </Held>
          )}
        </Row>
        <Row name="Menu">
          {({ disabled, last }) => (
            <Held start="md">
              {(value, set) => (
                <SelectMenu
                  ariaLabel="Size"
                  size="md"
                  style={{ width: '100%' }}
                  value={last ? null : value}
                  options={sizes}
                  disabled={disabled}
                  onChange={set}
                />
              )}
            </Held>
          )}
        </Row>
        <Row name="One of a few">
          {({ disabled, last }) => (
            <Held start={last ? '' : 'md'}>
              {(value, set) => (
                <SegmentedControl
                  ariaLabel="Size"
                  value={value}
                  options={sizes}
                  disabled={disabled}
                  onChange={set}
                />
              )}
            </Held>
          )}
        </Row>
        <Row name="Slider">
          {({ disabled }) => (
            <Held start={60}>
              {(value, set) => (
                <SliderField
                  label="Volume"
                  value={value}
                  min={0}
                  max={100}
                  disabled={disabled}
                  onChange={set}
                />
              )}
            </Held>
          )}
        </Row>
        <Row name="Color and picture">
          {({ last }) => (
            <Held start={last ? '#7c6cff80' : '#34d399'}>
              {(value, set) => (
                <span className="line">
                  <ColorPicker value={value.slice(0, 7)} onChange={set} />
                  <ColorInput value={value} onChange={set} ariaLabel="Color" />
                  <ImageButtonPicker value="" onChange={() => {}} />
                </span>
              )}
            </Held>
          )}
        </Row>
      </div>
    </section>
  );
}
