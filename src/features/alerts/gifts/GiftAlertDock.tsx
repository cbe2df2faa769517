import '../editor.css';
import { useEffect, useRef } from 'react';
import { isTypeOn, turnType } from '#shared/eventSwitches.ts';
import { msg } from '#shared/msg.ts';
import { platformIds } from '#shared/platforms/list.ts';
import { DEFAULTS } from '#shared/settings/index.ts';
import {
  PlatformTogglePills,
  ResetDefaultsButton,
  SectionCard,
  SwitchRow,
} from '../../../components/controls/index.ts';
import { Slider, SourceCard } from '../../../components/look/index.ts';
import { t } from '../../../i18n/index.ts';
import { apiPostWithToast, postJson } from '../../../services/api.ts';
import { fieldsOf } from '../fields.tsx';
import { moveWindow } from '../moveWindow/moveWindow.ts';
import type { GiftAlertSettings, GiftType } from './cards.ts';
import { GiftAlertTests } from './GiftAlertTests.tsx';

const { Edited, useEdited, OnOff, Amount, Choice, Color } = fieldsOf<GiftAlertSettings>();

const RESIZE_AFTER_MS = 80;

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

/** It stands on the avatar. */
const PlatformIconSwitch = () =>
  useEdited().section.showAvatar && <OnOff name="showPlatformIcon" label={t('Platform icon')} />;

const LookCards = () => (
  <>
    <SectionCard title={t('Placement')}>
      <Choice
        name="position"
        label={t('Position')}
        options={[
          { value: 'top-left', label: t('Top-left') },
          { value: 'top-right', label: t('Top-right') },
          { value: 'bottom-left', label: t('Bottom-left') },
          { value: 'bottom-right', label: t('Bottom-right') },
          { value: 'center', label: t('Center') },
        ]}
      />
      <Amount name="edgeX" label={t('Edge X')} min={0} max={400} suffix="px" />
      <Amount name="edgeY" label={t('Edge Y')} min={0} max={400} suffix="px" />
      <Amount name="width" label={t('Max card width')} min={260} max={1200} step={10} suffix="px" />
      <Amount name="maxVisible" label={t('Max visible')} min={1} max={8} />
    </SectionCard>
    <SectionCard title={t('Timing')}>
      <Amount
        name="durationMs"
        label={t('How long it stays (ms)')}
        hint={t(
          'How long a card stays after the last gift. The same viewer sending the same gift again starts the time over.',
        )}
        min={1500}
        max={20_000}
        step={100}
      />
      <Amount
        name="coalesceWindowMs"
        label={t('Group repeat gifts (ms)')}
        hint={t(
          'While a card is up, the same gift by the same viewer within this time counts it up instead of popping a new card.',
        )}
        min={2000}
        max={60_000}
        step={500}
      />
    </SectionCard>
    <SectionCard title={t('Sizing')}>
      <Amount name="avatarSize" label={t('Avatar size')} min={24} max={120} step={2} suffix="px" />
      <Amount name="giftSize" label={t('Gift image')} min={0} max={160} step={2} suffix="px" />
      <Amount name="paddingX" label={t('Padding X')} min={0} max={40} suffix="px" />
      <Amount name="paddingY" label={t('Padding Y')} min={0} max={40} suffix="px" />
      <Amount name="borderRadius" label={t('Corner radius')} min={0} max={80} suffix="px" />
    </SectionCard>
    <SectionCard title={t('Look')}>
      <Color name="bubbleColor" label={t('Bubble fill')} />
      <Amount name="bubbleOpacity" label={t('Bubble opacity')} isPart min={0} max={100} step={5} />
      <Color name="accentColor" label={t('Counter color')} hint={t('The big xNNNN number')} />
      <Color name="usernameColor" label={t('Username')} />
      <Color name="textColor" label={t('Action text')} />
      <OnOff name="textShadow" label={t('Drop shadow')} />
      <OnOff name="showAvatar" label={t('Show avatar')} />
      <PlatformIconSwitch />
    </SectionCard>
  </>
);

function SoundCard() {
  const { section } = useEdited();
  return (
    <SectionCard title={t('Sound')}>
      <OnOff name="chimeEnabled" label={t('Chime')} hint={t('A small bell with each new card.')} />
      {section.chimeEnabled && (
        <>
          <Amount name="chimeVolume" label={t('Volume')} isPart min={5} max={100} step={5} />
          <OnOff name="chimeOnBump" label={t('Also when a card counts up')} />
        </>
      )}
    </SectionCard>
  );
}

/** An open window follows the sliders, but not each of their steps. */
function WindowSizeCard() {
  const { section, change } = useEdited();
  const { windowWidth: width, windowHeight: height } = section;
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(timer.current), []);

  function resize(size: { width: number; height: number }) {
    change({ windowWidth: size.width, windowHeight: size.height });
    clearTimeout(timer.current);
    timer.current = setTimeout(() => postJson('POST /api/giftalert/size', { body: size }), RESIZE_AFTER_MS);
  }

  return (
    <SectionCard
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
    </SectionCard>
  );
}

function WhichGifts() {
  const { section, change } = useEdited();
  const { eventTypes, platforms } = section;
  return (
    <>
      <SectionCard title={t('Event types')}>
        {EVENT_TYPES.map(([type, label, hint]) => (
          <SwitchRow
            key={type}
            label={t(label)}
            hint={hint && t(hint)}
            checked={isTypeOn(eventTypes, type)}
            onChange={on => change({ eventTypes: { ...eventTypes, ...turnType(type, on) } })}
          />
        ))}
        <OnOff
          name="showGiftRecipients"
          label={t('Gift bomb recipients')}
          hint={t(
            "Twitch and Kick also send a sub for each person who got a gifted sub. Off: the gifter's card counts them. On: each recipient gets their own card too.",
          )}
        />
      </SectionCard>
      <SectionCard title={t('Platforms')}>
        <PlatformTogglePills
          value={platforms}
          keys={platformIds({ kind: 'streaming', feature: 'events', order: 'overlay' })}
          onChange={pressed => change({ platforms: { ...platforms, ...pressed } })}
        />
      </SectionCard>
    </>
  );
}

interface GiftAlertDockProps {
  cfg: GiftAlertSettings;
  onChange: (section: GiftAlertSettings) => void;
}

/** Everything about the cards for gifts, subs and tips. */
export const GiftAlertDock = ({ cfg, onChange }: GiftAlertDockProps) => (
  <Edited value={{ section: cfg, change: fields => onChange({ ...cfg, ...fields }) }}>
    <WindowCard />
    <GiftAlertTests />
    <LookCards />
    <SoundCard />
    <WindowSizeCard />
    <WhichGifts />
    <ResetDefaultsButton onReset={() => onChange(DEFAULTS.settings.giftAlertOverlay)} />
    <SourceCard address="/?view=giftalert" />
  </Edited>
);
