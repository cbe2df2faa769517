/*
 * Lays out the settings of a chat window inside that window. Most switches come from tables of
 * setting names and labels, which toggles turns into rows; platforms and event types are records
 * within the settings and have loops of their own. Edits are passed to change as a part of the
 * settings. VrSection also acts on the window itself: a new size is saved and sent to the server,
 * while click-through goes to mouse alone.
 */
import type { ReactNode } from 'react';
import { queryPlatforms } from '#shared/platforms/list.ts';
import type { ChatWindow } from '#shared/settings/chatWindows.ts';
import { Field, SegmentedControl, SliderField, SwitchRow, Tick } from '../../../components/controls/index.ts';
import { msg, t } from '../../../i18n/index.ts';
import { resetChatWindow } from '../settings/defaults.ts';
import { createResize } from '../settings/resize.ts';
import { StylePresets } from '../settings/StylePresets.tsx';
import { useWindowFields } from '../settings/section.ts';
import { isAppWindow, isVrWindow } from '../window/address.ts';
import { useChatWindow, useShown, useWindowSettings } from '../window/chatWindow.ts';

/**
 * The name may be that of any setting, not just one that is on or off. A row for a number would
 * compile and show as off, because toggles compares with true.
 */
type Named = readonly [name: keyof ChatWindow, label: string];

/**
 * The rows appear in this order. Platform icon and badges drop out while usernames are off, see
 * NEEDS.
 */
const SHOWN: readonly Named[] = [
  ['showAvatar', msg('Avatars')],
  ['showUsername', msg('Usernames')],
  ['showPlatformIcon', msg('Platform icon')],
  ['showBadges', msg('Badges (mod/sub)')],
  ['showEvents', msg('Events')],
  ['badgeTintBackground', msg('Tint bubble by badge')],
];
const READABLE: readonly Named[] = [
  ['textShadow', msg('Text shadow')],
  ['textOutline', msg('Text outline')],
  ['bubbleShadow', msg('Bubble shadow')],
];
/**
 * These choose which panels there are. Whether they are folded away is sidePanelsCollapsed, which
 * the arrow button in Controls changes.
 */
const PANELS: readonly Named[] = [
  ['showStreamStatus', msg('Stream status')],
  ['showQuickCommands', msg('Quick commands')],
  ['showWatchersPanel', msg('Watchers')],
  ['showLikesLeaderboard', msg('Top likers')],
  ['showTopGifters', msg('Top gifters')],
  ['showTiktokJoins', msg('TikTok joins')],
  ['showSongRequests', msg('Song requests')],
];
/**
 * The keys are the names under which eventTypes stores its switches, so renaming one here would
 * read and write a different switch. The order is that of the rows.
 */
const EVENT_TYPES = {
  follow: msg('Follow'),
  sub: msg('Sub'),
  gift: msg('Gift'),
  tip: msg('Tip'),
  cheer: msg('Cheer'),
  raid: msg('Raid'),
  reward: msg('Reward'),
  join: msg('Join'),
  share: msg('Share'),
  member: msg('Member'),
  kofi_tip: msg('Ko-fi tip'),
  superchat: msg('Super Chat'),
};

/** These show nothing without another setting. */
const NEEDS: Partial<Record<keyof ChatWindow, (settings: ChatWindow) => boolean>> = {
  // A false hides the row in the drawer and leaves the saved value as it is, so the row comes back
  // with its old state.
  showPlatformIcon: ({ showUsername }) => showUsername,
  showBadges: ({ showUsername }) => showUsername,
  // Either one is enough: an opacity of 0 with the tint on keeps the row, and it goes only when
  // both are missing.
  bubbleShadow: ({ bubbleOpacity, badgeTintBackground }) => bubbleOpacity > 0 || badgeTintBackground,
};

/**
 * Toggle keeps no state of its own. It hands the new value up through onChange and shows whatever
 * comes back in on.
 */
interface ToggleProps {
  label: string;
  on: boolean;
  onChange: (on: boolean) => void;
}
/** In a window it must be hit from inside VR. */
const Toggle = ({ label, on, onChange }: ToggleProps) =>
  isAppWindow ? (
    <SwitchRow label={label} checked={on} onChange={onChange} />
  ) : (
    <Tick label={label} checked={on} onChange={onChange} />
  );

const Section = ({ title, note, children }: { title: string; note?: string; children: ReactNode }) => (
  <section>
    <h2>{title}</h2>
    {children}
    {note && <p>{note}</p>}
  </section>
);

/**
 * Made once for the module, so both sliders and every render share the same function; made inside
 * VrSection it would be a new one each time.
 */
const resize = createResize('POST /api/vr/size');

function VrSection() {
  const { settings, change } = useWindowSettings();
  const { mouse, isPinned } = useChatWindow();
  // The button in Controls reads the same isPinned, so a click there moves this switch as well,
  // and the other way round.
  const pinned = useShown(isPinned);
  // The server gets both sides, so the one that isn't dragged is taken from here: a width of 1000
  // with no saved height sends 1000 and 900.
  const size = { width: settings.windowWidth || 760, height: settings.windowHeight || 900 };
  // The last switch shows click-through, the opposite of pinned, so its value and its change are
  // both turned round: switching it on calls mouse.pin(false).
  return (
    <Section title={t('VR window')} note={t('Off = grab/move/resize the window. On = clicks pass through.')}>
      <SliderField
        vr
        deferred
        label={t('Window width')}
        min={300}
        max={2400}
        step={10}
        value={size.width}
        onChange={width => {
          // Saving keeps the width for later, and resize below brings it to the open window;
          // neither does the work of the other.
          change({ windowWidth: width });
          resize({ ...size, width });
        }}
      />
      <SliderField
        vr
        deferred
        label={t('Window height')}
        min={300}
        max={2000}
        step={10}
        value={size.height}
        onChange={height => {
          change({ windowHeight: height });
          resize({ ...size, height });
        }}
      />
      <Toggle label={t('Click-through')} on={!pinned} onChange={on => mouse.pin(!on)} />
    </Section>
  );
}

/** The most used settings of the window, inside it. */
export function Drawer() {
  // The same section goes to useWindowFields and to resetChatWindow, so edits and the reset
  // concern the same window.
  const { section } = useChatWindow();
  const { settings, change, align } = useWindowFields(section);
  // Their loops hand change a whole copy with one key replaced, so switching kick off carries the
  // value of twitch along unchanged.
  const { platforms, eventTypes } = settings;
  // A name without an entry in NEEDS gives undefined, and the ?? keeps its row. With usernames
  // off, showBadges gives false, which ?? lets through, and the row goes.
  const toggles = (list: readonly Named[]) =>
    list
      .filter(([name]) => NEEDS[name]?.(settings) ?? true)
      .map(([name, label]) => (
        <Toggle
          key={name}
          label={t(label)}
          on={settings[name] === true}
          onChange={on => change({ [name]: on })}
        />
      ));
  // The section for event types is drawn only while events are shown at all, as its switches
  // choose among them. A platform or type without a saved value shows as off.
  return (
    <div className="control-drawer">
      <Section title={t('Style preset')}>
        <StylePresets settings={settings} change={change} />
      </Section>
      <Section title={t('Anchor')}>
        <Field label={t('Newest at')}>
          <SegmentedControl
            value={settings.newestPosition}
            onChange={newestPosition => change({ newestPosition })}
            options={[
              { value: 'bottom', label: t('Bottom') },
              { value: 'top', label: t('Top') },
            ]}
          />
        </Field>
        {align('alignment', t('Side'))}
      </Section>
      <Section title={t('Show in chat')}>{toggles(SHOWN)}</Section>
      <Section title={t('Readability')}>{toggles(READABLE)}</Section>
      <Section title={t('Side panels')}>{toggles(PANELS)}</Section>
      <Section title={t('Platforms')}>
        {queryPlatforms({ kind: 'streaming', order: 'overlay' }).map(({ id, label }) => (
          <Toggle
            key={id}
            label={label}
            on={platforms[id] === true}
            onChange={on => change({ platforms: { ...platforms, [id]: on } })}
          />
        ))}
      </Section>
      {settings.showEvents && (
        <Section title={t('Event types')} note={t('The cards for gifts, subs and tips stay.')}>
          {Object.entries(EVENT_TYPES).map(([type, label]) => (
            <Toggle
              key={type}
              label={t(label)}
              on={eventTypes[type] === true}
              onChange={on => change({ eventTypes: { ...eventTypes, [type]: on } })}
            />
          ))}
        </Section>
      )}
      {isVrWindow && <VrSection />}
      <button
        type="button"
        className="ui-btn-secondary"
        onClick={() => change(resetChatWindow(section, settings))}
      >
        {t('Reset to defaults')}
      </button>
      <p>{t('Saved at once. For colors, sizes, distances and cards, open Chat Window in Sendaro.')}</p>
    </div>
  );
}
