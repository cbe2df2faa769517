/*
 * Draws the settings of the chat sounds: who hears them, then a card per slot with its switch,
 * sound, volume and, for the streamer's own file, a chooser. The sounds themselves are held by the
 * parent. A row reports the few fields that changed, `change` folds them into the newest sounds,
 * and the parent is given a function instead of a finished value. Trying a sound out goes straight
 * to `playChime`, so it is heard here whoever the chat sounds are meant for.
 */
import './sounds.css';
import { Play, Volume2 } from 'lucide-react';
import { msg } from '#shared/msg.ts';
import type { Settings } from '#shared/settings/index.ts';
import {
  CollapsibleCard,
  IconButton,
  SectionCard,
  SegmentedControl,
  SelectMenu,
  SliderField,
} from '../../../components/controls/index.ts';
import { chosenLabel } from '../../../components/look/index.ts';
import { t } from '../../../i18n/index.ts';
import type { ChimeSlot } from '../../../live/chat/chimes.ts';
import { useSetting } from '../../../live/index.tsx';
import { openTab } from '../../../services/pageEvents.ts';
import { ChatSoundFileSlot, type Chime } from './ChatSoundFileSlot.tsx';
import { CHIME_PRESETS } from './chimePresets.ts';
import { OWN_FILE, playChime } from './sink.ts';

type ChatSounds = Settings['chatSounds'];

/**
 * The cards appear in this order. `slot` is the key in `chimes` and also part of the card's id:
 * gifts get `chatSound-gift`. Labels and hints go through `t` when they are drawn, not here.
 */
const CHIME_SLOTS: readonly { slot: ChimeSlot; label: string; hint?: string }[] = [
  { slot: 'message', label: msg('Chat messages') },
  {
    slot: 'firstTime',
    label: msg('First-time chatter'),
    hint: msg('Plays instead of the chat sound when someone chats in your channel for the first time'),
  },
  {
    slot: 'event',
    label: msg('Events'),
    hint: msg('Follows, subs, raids, tips, cheers and rewards you show in Events (left menu)'),
  },
  { slot: 'gift', label: msg('Gifts'), hint: msg('A burst of the same gift plays once') },
  { slot: 'activity', label: msg('TikTok joins and likes'), hint: msg('At most once every 3 seconds') },
];

interface SlotProps {
  chime: Chime;
  /**
   * Changes the words on the test button and nothing else: a test plays on this PC either way.
   */
  onStream: boolean;
  /**
   * Fields that are left out keep their value.
   */
  onChange: (change: Partial<Chime>) => void;
}

/**
 * A function, so that `t` runs each time the list is needed. `OWN_FILE` is no id in
 * `CHIME_PRESETS`: the sink tells it apart before it looks for a preset.
 */
const sounds = () => [
  ...CHIME_PRESETS.map(({ id, label }) => ({ value: id, label: t(label) })),
  { value: OWN_FILE, label: t('Your file') },
];

function SoundRow({ chime, onStream, onChange }: SlotProps) {
  // `volume` is kept from 0 to 1 and shown in percent: 40 on the slider is stored as 0.4. The
  // rounding is for products such as 0.55 * 100, which gives 55.00000000000001.
  const { preset, volume, custom } = chime;
  // The sink stays silent for an own file that isn't there, so the test button is disabled and its
  // title says what to do first.
  const isMissing = preset === OWN_FILE && !custom;
  const heard = onStream ? t('Plays on this PC only, not on stream') : t('Plays on this PC only');

  function choose(next: string) {
    onChange({ preset: next });
    // Plays `next`, as `preset` holds the former choice until the parent has passed the new one
    // down. If the own file is chosen before there is one, nothing sounds and the file chooser
    // appears below.
    playChime(next, volume, custom);
  }

  return (
    <>
      <div className="chime-sound">
        <SelectMenu size="md" value={preset} options={sounds()} onChange={choose} ariaLabel={t('Sound')} />
        <IconButton
          small
          icon={Play}
          title={isMissing ? t('Choose a file first') : heard}
          ariaLabel={t('Test')}
          disabled={isMissing}
          onClick={() => playChime(preset, volume, custom)}
        />
      </div>
      <SliderField
        label={
          <span title={t('Volume')}>
            <Volume2 size={16} aria-hidden="true" />
          </span>
        }
        ariaLabel={t('Volume')}
        value={Math.round(volume * 100)}
        min={0}
        max={100}
        step={5}
        suffix="%"
        onChange={percent => onChange({ volume: percent / 100 })}
      />
      {preset === OWN_FILE && <ChatSoundFileSlot chime={chime} onChange={onChange} />}
    </>
  );
}

/** Only what is shown is heard, and a new install shows neither. */
function HiddenActivity() {
  const showsJoins = useSetting('tiktokShowJoins');
  // Both settings are read before the early return, since React needs the same hooks in the same
  // order on every render. One of the two being on is enough to hide the hint.
  const { like: showsLikes } = useSetting('events');
  if (showsJoins || showsLikes) return null;
  return (
    <div className="sd-line">
      <span className="sd-hint">
        {t('Your chat shows neither joins nor likes, so there is nothing to hear.')}
      </span>
      <button
        type="button"
        className="ui-btn-secondary ui-btn-sm"
        onClick={() => openTab('events', 'Viewer joins')}
      >
        {t('Show them')}
      </button>
    </div>
  );
}

interface Props {
  sounds: ChatSounds;
  /** Takes how they follow from the newest ones: a file that is being checked may come after other changes. */
  onChange: (next: (sounds: ChatSounds) => ChatSounds) => void;
  /** What the streamer's streaming program is called. */
  app: string;
}

/** The chat sounds, and who hears them. */
export function ChatSoundsSection({ sounds: { viewersHear, chimes }, onChange, app }: Props) {
  // Copies each level from the sounds down to one chime, so `{ volume: 0.4 }` for `gift` leaves
  // its preset, its file and the other slots as they were. It builds on `old` and not on the
  // `chimes` of this render: otherwise a file whose check ends late would undo a volume that was
  // moved meanwhile.
  const change = (slot: ChimeSlot, fields: Partial<Chime>) =>
    onChange(old => ({ ...old, chimes: { ...old.chimes, [slot]: { ...old.chimes[slot], ...fields } } }));

  return (
    <>
      <SectionCard title={t('Who hears them')}>
        <SegmentedControl
          value={viewersHear ? 'stream' : 'me'}
          options={[
            { value: 'me', label: t('Only me') },
            { value: 'stream', label: t('On stream') },
          ]}
          onChange={who => onChange(old => ({ ...old, viewersHear: who === 'stream' }))}
          ariaLabel={t('Who hears them')}
        />
        {viewersHear ? (
          <div className="chime-guide">
            <p>{t('Played by your chat overlay in {app}. So viewers hear them:', { app })}</p>
            <ol className="sd-steps">
              <li>{t('In {app}, right-click your chat overlay, then Properties.', { app })}</li>
              <li>{t('Tick Control audio via OBS.')}</li>
            </ol>
            <p>
              {t(
                'Hear them yourself too: in {app}, open Edit, Advanced Audio Properties and set your chat overlay to Monitor and Output.',
                { app },
              )}
            </p>
          </div>
        ) : (
          <p className="sd-hint">
            {t(
              "Played on this PC by Sendaro. If your stream picks up your PC's sound, viewers may hear them too.",
            )}
          </p>
        )}
      </SectionCard>
      {CHIME_SLOTS.map(({ slot, label, hint }) => (
        <CollapsibleCard
          key={slot}
          id={`chatSound-${slot}`}
          title={t(label)}
          hintInline={hint && t(hint)}
          summary={chosenLabel(sounds(), chimes[slot].preset)}
          toggle={{
            name: t(label),
            isOn: chimes[slot].enabled,
            // Touches `enabled` alone, so the sound, volume and file are still there when the slot
            // is turned on again.
            turn: enabled => change(slot, { enabled }),
          }}
        >
          {slot === 'activity' && chimes[slot].enabled && <HiddenActivity />}
          <SoundRow chime={chimes[slot]} onStream={viewersHear} onChange={fields => change(slot, fields)} />
        </CollapsibleCard>
      ))}
    </>
  );
}
