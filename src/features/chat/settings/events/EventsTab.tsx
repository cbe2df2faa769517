/*
 * Lays out the settings for events in the chat overlay, either for Global or for the profile being
 * edited. The edited profile decides which cards come first: a profile gets its choice of
 * platforms, Global gets the cards for alerts, mutes and joins. The switches per event type appear
 * in both cases, and read and write whichever of the two is being edited.
 */
import './events.css';
import { isTypeOff, turnType } from '#shared/eventSwitches.ts';
import { msg } from '#shared/msg.ts';
import { CollapsibleCard, howManyOn, SwitchRow } from '../../../../components/controls/index.ts';
import { t } from '../../../../i18n/index.ts';
import { useAppWindow, useLookSetting } from '../../../../live/index.tsx';
import { useEditedProfile } from '../../profiles/chatProfiles.ts';
import { FollowGlobal } from '../FollowGlobal.tsx';
import { TabEnd } from '../TabEnd.tsx';
import { GlobalEvents } from './GlobalEvents.tsx';
import { ProfilePlatforms } from './ProfilePlatforms.tsx';

/**
 * The first entry of each row is the key that is looked up and written under the `events` setting,
 * so changing it would detach the switch from its stored value. The texts go through `t` only when
 * a row is drawn. The order here is the order on screen, and the length is the total in the card's
 * summary.
 */
const EVENT_TYPES: readonly [key: string, label: string, hint: string][] = [
  ['follow', msg('Follow'), msg('Twitch / Kick')],
  ['sub', msg('Sub'), msg('Twitch / Kick')],
  ['gift', msg('Gift subs'), msg('Twitch / Kick: one line per gift bomb, with the count')],
  [
    'gift_recipient',
    msg('Gift bomb recipients'),
    msg(
      'Twitch / Kick: also a line for each person who got a gifted sub. Off by default: a big bomb pushes chat off screen',
    ),
  ],
  ['tiktok_gift', msg('Gifts'), msg('TikTok and YouTube: paid with coins or Jewels')],
  ['tip', msg('Tip'), msg('Of every platform and tip service')],
  ['cheer', msg('Cheer'), msg('Twitch bits')],
  ['raid', msg('Raid'), msg('Twitch')],
  ['reward', msg('Points redeem'), msg('Twitch channel points')],
  ['superchat', msg('Superchat'), msg('YouTube')],
  ['member', msg('Member'), msg('YouTube')],
  ['share', msg('Share'), msg('TikTok')],
  ['like', msg('Like'), msg('TikTok: noisy, off by default')],
];

/**
 * The summary and the switches both ask `isTypeOff` about the same `events` value, so the count
 * always matches the rows: with two of the 13 types off, it is given 11 and 13.
 */
function EventTypes() {
  const { updateNestedSetting } = useAppWindow();
  const events = useLookSetting('events');
  const profile = useEditedProfile();
  return (
    <CollapsibleCard
      id="eventsTypes"
      summary={howManyOn(EVENT_TYPES.filter(([key]) => !isTypeOff(events, key)).length, EVENT_TYPES.length)}
      title={t('Event types')}
      hint={
        profile
          ? t(
              "Which events show on this profile's URL. Flip a toggle to override Global: the other event types stay inherited.",
            )
          : t(
              'Which supporter-event types render inline in the chat stack. These are the defaults every profile inherits unless it overrides them.',
            )
      }
    >
      {EVENT_TYPES.map(([key, label, hint]) => (
        <SwitchRow
          key={key}
          label={t(label)}
          hintInline={t(hint)}
          checked={!isTypeOff(events, key)}
          onChange={on => {
            // One switch may stand for more than one stored type, so each key that `turnType`
            // names is written. Only its keys are used, and each gets `on` as its value.
            for (const type in turnType(key, on)) updateNestedSetting('events', type, on);
          }}
        />
      ))}
      <FollowGlobal name="events" label={t('Reset Events to Global')} />
    </CollapsibleCard>
  );
}

export default function EventsTab() {
  // Without an edited profile this is empty, and the tab speaks of Global. The address shown
  // follows the same test: a profile with the id "abc" gives /?obs=1&profile=abc, and Global has
  // no profile part.
  const profile = useEditedProfile();
  return (
    <>
      <div className="events-editing">
        <span>
          {t('Editing')} <b>{profile ? profile.name : t('Global')}</b>
        </span>
        <code>{profile ? `/?obs=1&profile=${profile.id}` : '/?obs=1'}</code>
      </div>
      {profile ? <ProfilePlatforms profile={profile} /> : <GlobalEvents />}
      <EventTypes />
      <TabEnd group="events" label={t('Reset Events to defaults')} />
    </>
  );
}
