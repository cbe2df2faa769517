/*
 * Edits the values in which a chat profile departs from the main chat overlay. A key that is
 * present in `overrides` is the profile's own value, and an absent one follows the main setting.
 * Each row reads both, and reports changes through one shared `setOverride`, where `undefined`
 * removes the key. That function builds a new overrides object and passes it up as a patch, so
 * nothing is stored here.
 */
import type { ReactNode } from 'react';
import { isTypeOff, turnType } from '#shared/eventSwitches.ts';
import { msg } from '#shared/msg.ts';
import { clamp, isList, isNumber, isObject, isText, type Switches } from '#shared/settings/rules.ts';
import { MutedText, NumberBox, Switch, Tick } from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';
import { useSetting } from '../../../live/index.tsx';
import { type ChatProfile, type Overrides, withOverride } from './chatProfiles.ts';
import { allPlatforms, PlatformChips } from './PlatformChips.tsx';

/**
 * The ticks appear in this order. The labels are only marked for translation here and go through
 * `t` when they are drawn.
 */
const EVENTS: readonly [type: string, label: string][] = [
  ['follow', msg('Follow')],
  ['sub', msg('Sub')],
  ['gift', msg('Gifted subs (Twitch / Kick)')],
  ['gift_recipient', msg('Gift bomb recipients')],
  ['tiktok_gift', msg('TikTok and YouTube gifts')],
  ['tip', msg('Tip')],
  ['cheer', msg('Cheer')],
  ['raid', msg('Raid')],
  ['reward', msg('Channel-point redeems')],
  ['superchat', msg('Super Chat')],
  ['member', msg('Member')],
  ['share', msg('Share')],
  ['like', msg('Like (TikTok, noisy)')],
];

interface RowProps {
  label: string;
  overrides: Overrides;
  /**
   * Passing `undefined` as the value removes the override, so it can't be stored as a value
   * itself.
   */
  setOverride: (key: string, value: unknown) => void;
}

interface OverrideRowProps {
  label: string;
  /**
   * True shows the row as "Own", false as "Main".
   */
  isOwn: boolean;
  onToggle: () => void;
  children?: ReactNode;
}

/** One thing in which the profile follows the main chat overlay, or has a value of its own. */
const OverrideRow = ({ label, isOwn, onToggle, children }: OverrideRowProps) => (
  <div className="override-row" data-own={isOwn || undefined}>
    <span>{label}</span>
    {children}
    <button
      type="button"
      className="sd-chip override-toggle"
      aria-pressed={isOwn}
      aria-label={`${label}: ${isOwn ? t('Own') : t('Main')}`}
      title={
        isOwn
          ? t('This profile has its own value. Click to follow your main Chat Overlay again.')
          : t('Follows your main Chat Overlay. Click to give this profile its own value.')
      }
      onClick={onToggle}
    >
      {isOwn ? t('Own') : t('Main')}
    </button>
  </div>
);

interface OverrideNumberRowProps extends RowProps {
  name: 'maxMessages' | 'fontSize' | 'iconSize' | 'overlayScale';
  min: number;
  max: number;
  step?: number;
}

/**
 * A number that follows the main overlay until it is toggled. Toggling starts from the main value,
 * held to this row's range: with a range of 1 to 50, a main value of 60 becomes 50. Toggling again
 * removes the override. While the row follows, the box is disabled and shows a placeholder in
 * place of a number.
 */
function OverrideNumberRow({
  name,
  label,
  min,
  max,
  step = 1,
  overrides,
  setOverride,
}: OverrideNumberRowProps) {
  const main = useSetting(name);
  // Asks whether the key is there and not whether its value is truthy, so an own value of 0 or
  // false still counts as own.
  const isOwn = name in overrides;
  const own = overrides[name];

  function type(text: string) {
    // Only a row with a fractional step keeps decimals: "1.25" stays 1.25 for the overlay scale,
    // but "12.7" becomes 12 for the font size.
    const number = step < 1 ? Number.parseFloat(text) : Number.parseInt(text, 10);
    // An emptied box parses to NaN and leaves the stored override as it was. Anything else is held
    // to the range, so a font size of 60 is stored as 48.
    if (Number.isFinite(number)) setOverride(name, clamp(number, min, max));
  }

  return (
    <OverrideRow
      label={label}
      isOwn={isOwn}
      onToggle={() => setOverride(name, isOwn ? undefined : clamp(main, min, max))}
    >
      <NumberBox
        aria-label={label}
        min={min}
        max={max}
        step={step}
        disabled={!isOwn}
        placeholder={t('main')}
        value={isNumber(own) ? own : ''}
        onChange={event => type(event.target.value)}
      />
    </OverrideRow>
  );
}

/**
 * Toggling copies the main value, so the switch stays in the same position when the profile gets
 * its own. While the row follows, the switch shows the main value but can't be used.
 */
function OverrideSwitchRow({ name, label, overrides, setOverride }: RowProps & { name: 'showLeftIcon' }) {
  const main = useSetting(name);
  const isOwn = name in overrides;
  const checked = isOwn ? Boolean(overrides[name]) : main;
  return (
    <OverrideRow label={label} isOwn={isOwn} onToggle={() => setOverride(name, isOwn ? undefined : main)}>
      <Switch
        ariaLabel={label}
        checked={checked}
        disabled={!isOwn}
        title={isOwn ? (checked ? t('On') : t('Off')) : t('Follows your main Chat Overlay')}
        onChange={next => setOverride(name, next)}
      />
    </OverrideRow>
  );
}

/**
 * The own value begins as an empty object, which changes nothing yet. Each tick then adds the
 * entries from `turnType`, so types that were not touched go on following the main switches.
 */
function EventsShown({ label, overrides, setOverride }: RowProps) {
  const main = useSetting('events');
  // Anything but an object counts as following. An empty object is truthy, so it does count as own
  // and the next toggle removes it.
  const own = isObject(overrides.events) ? overrides.events : null;
  return (
    <div className="override-group">
      <OverrideRow
        label={label}
        isOwn={own !== null}
        onToggle={() => setOverride('events', own ? undefined : {})}
      />
      {own && (
        <div className="sd-ticks">
          {EVENTS.map(([type, name]) => (
            <Tick
              key={type}
              label={t(name)}
              checked={!isTypeOff({ ...main, ...(own as Switches) }, type)}
              onChange={on => setOverride('events', { ...own, ...turnType(type, on) })}
            />
          ))}
        </div>
      )}
    </div>
  );
}

/**
 * Unlike the other rows, this one doesn't start from the main setting but from the list of all
 * platforms. The list replaces the main choice as a whole and isn't merged with it.
 */
function PlatformsShown({ label, overrides, setOverride }: RowProps) {
  // Entries that are no text are dropped before the chips see them. An empty list is still an own
  // value, since an array is truthy whatever it holds.
  const own = isList(overrides.platforms) ? overrides.platforms.filter(isText) : null;
  return (
    <div className="override-group">
      <OverrideRow
        label={label}
        isOwn={own !== null}
        onToggle={() => setOverride('platforms', own ? undefined : allPlatforms())}
      />
      {own && <PlatformChips value={own} onChange={platforms => setOverride('platforms', platforms)} />}
    </div>
  );
}

interface ProfileOverridesEditorProps {
  profile: ChatProfile;
  onChange: (patch: Pick<ChatProfile, 'overrides'>) => void;
}

/** What a second copy of the chat overlay does differently from the main one. */
export function ProfileOverridesEditor({ profile: { overrides }, onChange }: ProfileOverridesEditorProps) {
  const shared = {
    overrides,
    // Each call starts from the overrides of the current render, so several keys can't be changed
    // by calling it repeatedly in one event: the last patch would lack the earlier changes.
    setOverride: (key: string, value: unknown) =>
      onChange({ overrides: withOverride(overrides, key, value) }),
  };
  return (
    <div className="overrides">
      <MutedText>
        {t(
          'Settings marked Main follow your Chat Overlay page. Click Main to give this profile its own value.',
        )}
      </MutedText>
      <OverrideNumberRow {...shared} name="maxMessages" label={t('Most messages shown')} min={1} max={50} />
      <OverrideNumberRow {...shared} name="fontSize" label={t('Font size')} min={8} max={48} />
      <OverrideNumberRow {...shared} name="iconSize" label={t('Icon size')} min={12} max={96} />
      <OverrideSwitchRow {...shared} name="showLeftIcon" label={t('Show avatar or role badge')} />
      <OverrideNumberRow
        {...shared}
        name="overlayScale"
        label={t('Overlay scale')}
        min={0.25}
        max={4}
        step={0.05}
      />
      <EventsShown {...shared} label={t('Events shown')} />
      <PlatformsShown {...shared} label={t('Platforms shown')} />
    </div>
  );
}
