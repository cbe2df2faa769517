/*
 * The settings page for gift alert cards and for the window that shows them. GiftAlertDock
 * provides the section together with a change function that merges fields into it, and the cards
 * below read and edit through that, so each edit leaves as a whole new section. The window's
 * buttons call the server and leave the section alone. Its size does both: it is changed at once
 * and posted to the server after a short pause. A reset hands over the default section as it is,
 * with nothing merged.
 */
import '../editor.css';
import { useEffect, useRef } from 'react';
import { isTypeOn, turnType } from '#shared/eventSwitches.ts';
import { msg } from '#shared/msg.ts';
import { platformIds } from '#shared/platforms/list.ts';
import { DEFAULTS } from '#shared/settings/index.ts';
import {
  CollapsibleCard,
  howManyOn,
  onOff,
  PlatformTogglePills,
  ResetDefaultsButton,
  SectionCard,
  SwitchRow,
} from '../../../components/controls/index.ts';
import { chosenLabel, editedLook, Slider, SourceCard } from '../../../components/look/index.ts';
import { t } from '../../../i18n/index.ts';
import { apiPostWithToast, postJson } from '../../../services/api.ts';
import { moveWindow } from '../moveWindow/moveWindow.ts';
import type { GiftAlertSettings, GiftType } from './cards.ts';
import { GiftAlertTests } from './GiftAlertTests.tsx';

/**
 * What useEdited gives here are plain functions that take a field's name first and return its
 * control, so they are called inside the markup rather than used as tags.
 */
const { Edited, useEdited } = editedLook<GiftAlertSettings>();

/**
 * Counted from the last step of a slider, not from the first.
 */
const RESIZE_AFTER_MS = 80;

/**
 * Both the pills and the "how many on" summary use this list, so the two can't disagree about the
 * total.
 */
const PLATFORMS = platformIds({ kind: 'streaming', feature: 'events', order: 'overlay' });

/**
 * One row each, in this order. The texts are only marked here and go through t when the rows are
 * drawn, since this list is built once, as the module loads. A type that is added here also raises
 * the total in the card's summary.
 */
const EVENT_TYPES: readonly [type: GiftType, label: string, hint?: string][] = [
  ['gift', msg('Gifts (TikTok, YouTube)'), msg('Roses, galaxies and the rest.')],
  ['sub', msg('Subs (Twitch / Kick / YT)'), msg('Single subs from Twitch, Kick, or YouTube memberships.')],
  [
    'gift_sub',
    msg('Gift subs (Twitch / Kick)'),
    msg('One card per gift bomb, with how many subs were gifted.'),
  ],
  ['cheer', msg('Cheers (Twitch bits)')],
  ['tip', msg('Tips')],
  ['superchat', msg('Super Chats (YT)')],
  ['raid', msg('Raids (Twitch / Kick hosts)'), msg('Raids on Twitch and hosts on Kick.')],
  ['member', msg('YT members')],
];

/**
 * Nothing here keeps track of whether the window is open, so all three buttons can be pressed at
 * any time.
 */
const WindowCard = () => (
  <SectionCard
    title={t('Transparent alert window')}
    hintInline={t(
      'Always-on-top, frameless, click-through. Pop gift/sub alerts above your game or into a VR overlay capture.',
    )}
  >
    <div className="sd-line">
      <button
        type="button"
        className="ui-btn"
        onClick={() =>
          apiPostWithToast('POST /api/giftalert/open', {
            failMessage: t('Could not open the gift alert window'),
          })
        }
      >
        {t('Open alert window')}
      </button>
      <button type="button" className="ui-btn-secondary" onClick={() => moveWindow('giftAlert', true)}>
        {t('Move it')}
      </button>
      <button
        type="button"
        className="ui-btn-secondary"
        onClick={() =>
          apiPostWithToast('POST /api/giftalert/close', {
            failMessage: t('Could not close the gift alert window'),
          })
        }
      >
        {t('Close')}
      </button>
    </div>
  </SectionCard>
);

/**
 * A function rather than a constant, so that the labels are translated at each drawing. The choice
 * and the card's summary share it, which keeps their wording the same.
 */
const positions = () => [
  { value: 'top-left', label: t('Top-left') },
  { value: 'top-right', label: t('Top-right') },
  { value: 'bottom-left', label: t('Bottom-left') },
  { value: 'bottom-right', label: t('Bottom-right') },
  { value: 'center', label: t('Center') },
];

/**
 * The two times in Timing work together, and the shorter one decides: a repeat counts a card up
 * only while that card is still there and its last gift lies within the grouping time. With 5000
 * ms to stay and 10000 ms to group, a repeat after 6000 ms gets a new card because the old one has
 * run out. With 8000 and 2000, a repeat after 3000 ms gets a second card next to the first. Gift
 * image at 0 leaves the picture out, and bubble opacity at 0 leaves out the fill.
 */
function LookCards() {
  // The section itself is needed for the summary and for showAvatar. Switching the avatar off only
  // hides the platform icon's switch; its stored value stays and counts again once the avatar is
  // back.
  const { section, slider, toggle, choice, color } = useEdited();
  return (
    <>
      <CollapsibleCard
        id="giftPlacement"
        title={t('Placement')}
        summary={chosenLabel(positions(), section.position)}
      >
        {choice('position', t('Position'), positions())}
        {slider('edgeX', t('Edge X'), 0, 400)}
        {slider('edgeY', t('Edge Y'), 0, 400)}
        {slider('width', t('Max card width'), 260, 1200, { step: 10 })}
        {slider('maxVisible', t('Max visible'), 1, 8, { suffix: '' })}
      </CollapsibleCard>
      <CollapsibleCard id="giftTiming" title={t('Timing')}>
        {slider('durationMs', t('How long it stays (ms)'), 1500, 20_000, {
          step: 100,
          suffix: '',
          hint: t(
            'How long a card stays after the last gift. The same viewer sending the same gift again starts the time over.',
          ),
        })}
        {slider('coalesceWindowMs', t('Group repeat gifts (ms)'), 2000, 60_000, {
          step: 500,
          suffix: '',
          hint: t(
            'While a card is up, the same gift by the same viewer within this time counts it up instead of popping a new card.',
          ),
        })}
      </CollapsibleCard>
      <CollapsibleCard id="giftSizing" title={t('Sizing')}>
        {slider('avatarSize', t('Avatar size'), 24, 120, { step: 2 })}
        {slider('giftSize', t('Gift image'), 0, 160, { step: 2 })}
        {slider('paddingX', t('Padding X'), 0, 40)}
        {slider('paddingY', t('Padding Y'), 0, 40)}
        {slider('borderRadius', t('Corner radius'), 0, 80)}
      </CollapsibleCard>
      <CollapsibleCard id="giftLook" title={t('Look')}>
        {color('bubbleColor', t('Bubble fill'))}
        {slider('bubbleOpacity', t('Bubble opacity'), 0, 100, { isPart: true, step: 5 })}
        {color('accentColor', t('Counter color'), { hint: t('The big xNNNN number') })}
        {color('usernameColor', t('Username'))}
        {color('textColor', t('Action text'))}
        {toggle('textShadow', t('Drop shadow'))}
        {toggle('showAvatar', t('Show avatar'))}
        {/* It stands on the avatar. */}
        {section.showAvatar && toggle('showPlatformIcon', t('Platform icon'))}
      </CollapsibleCard>
    </>
  );
}

/**
 * Volume and the count-up switch are hidden while the chime is off, but keep their values for when
 * it is turned on again.
 */
function SoundCard() {
  const { section, slider, toggle } = useEdited();
  return (
    <CollapsibleCard id="giftSound" title={t('Sound')} summary={onOff(section.chimeEnabled)}>
      {toggle('chimeEnabled', t('Chime'), t('A small bell with each new card.'))}
      {section.chimeEnabled && (
        <>
          {slider('chimeVolume', t('Volume'), 5, 100, { isPart: true, step: 5 })}
          {toggle('chimeOnBump', t('Also when a card counts up'))}
        </>
      )}
    </CollapsibleCard>
  );
}

/** An open window follows the sliders, but not each of their steps. */
function WindowSizeCard() {
  // Width and height are read afresh at each drawing, so moving one slider passes on the current
  // value of the other.
  const { section, change } = useEdited();
  const { windowWidth: width, windowHeight: height } = section;
  // Kept in a ref because each step changes the section and draws this again; a plain variable
  // would lose the timer that the next step has to cancel.
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  // Leaving the page drops a post that is still waiting. The size has already gone through change
  // by then.
  useEffect(() => () => clearTimeout(timer.current), []);

  // Takes both sides even when one moved, since the server is sent a full size.
  function resize(size: { width: number; height: number }) {
    // Not delayed, so that the slider and the summary follow the hand; only the post below waits.
    // Both fields go in one call, because a second call would start from the same old section and
    // undo the first.
    change({ windowWidth: size.width, windowHeight: size.height });
    clearTimeout(timer.current);
    // Steps at 0, 30 and 60 ms lead to a single post at about 140 ms, with the size of the last
    // step.
    timer.current = setTimeout(() => postJson('POST /api/giftalert/size', { body: size }), RESIZE_AFTER_MS);
  }

  return (
    <CollapsibleCard
      id="giftWindow"
      summary={`${width} × ${height}`}
      title={t('VR window size')}
      hintInline={t('Size of the gift alert window. Changes right away if it is open.')}
    >
      <Slider
        label={t('Window width')}
        min={300}
        max={1600}
        step={10}
        suffix="px"
        value={width}
        onChange={next => resize({ width: next, height })}
      />
      <Slider
        label={t('Window height')}
        min={120}
        max={1200}
        step={10}
        suffix="px"
        value={height}
        onChange={next => resize({ width, height: next })}
      />
    </CollapsibleCard>
  );
}

/**
 * What gets a card at all, by type and by platform. Both summaries are counted from the section at
 * each drawing, so they follow the switches directly.
 */
function WhichGifts() {
  const { section, change, toggle } = useEdited();
  // These are objects inside the section, and change merges only the top level. Each edit below
  // therefore spreads the old object first; without that, turning one type on would lose the
  // setting of every other.
  const { eventTypes, platforms } = section;
  return (
    <>
      <CollapsibleCard
        id="giftEvents"
        title={t('Event types')}
        summary={howManyOn(
          EVENT_TYPES.filter(([type]) => isTypeOn(eventTypes, type)).length,
          EVENT_TYPES.length,
        )}
      >
        {EVENT_TYPES.map(([type, label, hint]) => (
          <SwitchRow
            key={type}
            label={t(label)}
            hint={hint && t(hint)}
            checked={isTypeOn(eventTypes, type)}
            onChange={on => change({ eventTypes: { ...eventTypes, ...turnType(type, on) } })}
          />
        ))}
        {toggle(
          'showGiftRecipients',
          t('Gift bomb recipients'),
          t(
            "Twitch and Kick also send a sub for each person who got a gifted sub. Off: the gifter's card counts them. On: each recipient gets their own card too.",
          ),
        )}
      </CollapsibleCard>
      <CollapsibleCard
        id="giftPlatforms"
        title={t('Platforms')}
        summary={howManyOn(PLATFORMS.filter(id => platforms[id] !== false).length, PLATFORMS.length)}
      >
        <PlatformTogglePills
          value={platforms}
          keys={PLATFORMS}
          onChange={pressed => change({ platforms: { ...platforms, ...pressed } })}
        />
      </CollapsibleCard>
    </>
  );
}

interface GiftAlertDockProps {
  /**
   * The whole section as it is now. The controls show this and keep no copy of their own.
   */
  cfg: GiftAlertSettings;
  /**
   * Gets a complete section, never just the changed fields. It is put together from the cfg of the
   * current drawing, so fields that change together belong in one call.
   */
  onChange: (section: GiftAlertSettings) => void;
}

/** Everything about the cards for gifts, subs and tips. */
export const GiftAlertDock = ({ cfg, onChange }: GiftAlertDockProps) => (
  <Edited value={{ section: cfg, change: fields => onChange({ ...cfg, ...fields }) }}>
    <WindowCard />
    <LookCards />
    <SoundCard />
    <WindowSizeCard />
    <WhichGifts />
    <ResetDefaultsButton onReset={() => onChange(DEFAULTS.settings.giftAlertOverlay)} />
    <SourceCard address="/?view=giftalert" />
    <GiftAlertTests />
  </Edited>
);
