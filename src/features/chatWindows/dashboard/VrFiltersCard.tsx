/*
 * Edits the `vrChatOverlay` setting: a main switch for events, then a pill per event type and per
 * platform. The main switch writes `showEvents` alone, while `flip` writes the two maps beneath
 * it. The pills of the event types keep their own state when the main switch is off.
 */
import { platformLabel } from '#shared/platforms/list.ts';
import { msg, t } from '../../../i18n/index.ts';
import { useSetting } from '../../../live/index.tsx';
import { Card, Pill, Pills, useSave } from './Pill.tsx';
import { FILTERED } from './platforms.ts';

/**
 * Each key is the name under which the flag is stored in `eventTypes`, so renaming one loses touch
 * with the saved flag. The order is that of the pills.
 */
const EVENT_TYPES = {
  follow: msg('Follow'),
  sub: msg('Sub'),
  gift: msg('Gift'),
  tip: msg('Tip'),
  cheer: msg('Cheer'),
  raid: msg('Raid'),
  join: msg('Join'),
  share: msg('Share'),
  member: msg('Member'),
  kofi_tip: msg('Ko-fi'),
  superchat: msg('Superchat'),
};

/** What the chat in VR leaves out. */
export function VrFiltersCard() {
  const { showEvents, eventTypes, platforms } = useSetting('vrChatOverlay');
  const save = useSave();
  // Takes the state shown at the press and stores its opposite. Both levels are spread so that the
  // neighbours survive: flip('eventTypes', 'gift', true) sets `eventTypes.gift` to false and
  // leaves the other types, `platforms` and `showEvents` alone.
  const flip = (name: 'eventTypes' | 'platforms', key: string, on: boolean) =>
    save(page =>
      page.updateSetting('vrChatOverlay', old => ({ ...old, [name]: { ...old[name], [key]: !on } })),
    );
  return (
    <Card title={t('VR overlay filters')}>
      <p>
        {t(
          "Hide specific event types or whole platforms from the VR chat overlay. Doesn't affect the main chat overlay or triggers.",
        )}
      </p>
      <Pills>
        <Pill
          label={showEvents ? t('Events on') : t('Events off')}
          on={showEvents}
          isDangerous={!showEvents}
          title={t('Off hides every event from the chat, whatever is on below.')}
          onPress={() => save(page => page.updateNestedSetting('vrChatOverlay', 'showEvents', !showEvents))}
        />
      </Pills>
      <p>
        {t(
          'The cards for gifts, subs and tips have switches of their own: in Sendaro, under Chat Window, Alerts.',
        )}
      </p>
      <Pills title={t('Event types')}>
        {Object.entries(EVENT_TYPES).map(([type, label]) => {
          // A type without a stored flag shows as off, and its first press writes true.
          const on = eventTypes[type] === true;
          return <Pill key={type} label={t(label)} on={on} onPress={() => flip('eventTypes', type, on)} />;
        })}
      </Pills>
      <Pills title={t('Platforms')}>
        {FILTERED.map(id => {
          // Here too, only a stored true lights the pill.
          const on = platforms[id] === true;
          return (
            <Pill key={id} label={platformLabel(id)} on={on} onPress={() => flip('platforms', id, on)} />
          );
        })}
      </Pills>
    </Card>
  );
}
