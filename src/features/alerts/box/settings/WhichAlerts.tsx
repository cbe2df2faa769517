/*
 * Draws the cards for the alert box as a whole: the combined page, what happens when alerts pile
 * up, and which platforms and events alert. The chosen platforms decide which events are listed,
 * and those lists also give the counts in the card summaries. Edits leave by two ways: changeBox
 * takes the fields of the box, while the pile-up card uses the controls from useEdited.
 */
import { ALERT_PLATFORMS } from '#shared/alertRules.ts';
import { isTypeOn, turnType } from '#shared/eventSwitches.ts';
import {
  CollapsibleCard,
  howManyOn,
  MutedText,
  onOff,
  PlatformTogglePills,
  SwitchRow,
  TogglePill,
} from '../../../../components/controls/index.ts';
import { chosenLabel } from '../../../../components/look/index.ts';
import { t } from '../../../../i18n/index.ts';
import { type BoxProps, useEdited } from './edited.ts';
import { kofiHint, typeLabel, typesOf } from './variants.ts';

interface WhichAlertsProps extends BoxProps {
  /** The streaming program's word for a browser source. */
  browser: string;
}

/**
 * A function, so that the labels are translated when the card is drawn and not once when the
 * module loads.
 */
const turns = () => [
  { value: 'queue', label: t('Wait their turn') },
  { value: 'replace', label: t('Replace the current one') },
];

/** Which alerts come without a rule, and how they follow each other. */
export function WhichAlerts({ box, changeBox, browser }: WhichAlertsProps) {
  const chosen = ALERT_PLATFORMS.filter(id => box.platforms[id]);
  // Each known platform gets a plain true or false, and one missing from the settings counts as
  // off. With only Kick stored as true, Kick is true and the others are false. The pills' changes
  // are spread over this full map.
  const platforms = Object.fromEntries(ALERT_PLATFORMS.map(id => [id, box.platforms[id] === true]));
  // With no platform chosen this is empty, as typesOf finds nobody to send anything. The events
  // card then counts 0 of 0 and asks for a platform.
  const types = typesOf(chosen);
  // Counted among the listed types only: one that is switched on but that no chosen platform can
  // send is left out, so the count can't exceed its total.
  const shown = types.filter(type => isTypeOn(box.eventTypes, type));
  const { choice, toggle } = useEdited();
  // An event pill spreads its change over the stored eventTypes, not over the listed ones.
  // Switches of events that aren't listed now are thereby kept, and they count again once a
  // platform that sends them is chosen.
  return (
    <>
      <CollapsibleCard
        id="alertCombined"
        title={t('Combined page')}
        summary={onOff(box.combinedSupporterEvents)}
        hint={t('One link that plays your custom scenes and your alerts together, in a single {browser}.', {
          browser,
        })}
      >
        <SwitchRow
          label={t('Show supporter alerts there')}
          hint={t(
            'Off: the combined page shows follows and custom scenes only, and subs, gifts, cheers, raids and tips appear on the separate Alert Box source. On: the combined page shows them too.',
          )}
          checked={box.combinedSupporterEvents}
          onChange={combinedSupporterEvents => changeBox({ combinedSupporterEvents })}
        />
      </CollapsibleCard>
      <CollapsibleCard
        id="alertPile"
        title={t('When alerts pile up')}
        summary={chosenLabel(turns(), box.whenBusy)}
        hint={t('A raid with follows behind it, a gift bomb, cheers in a row.')}
      >
        {choice(
          'whenBusy',
          t('New alerts'),
          turns(),
          t(
            'Wait their turn: each alert plays in full, up to 8 waiting, where follows give way to tips, gifts and subs. Replace: a new alert cuts the current one off, so only the latest is seen.',
          ),
        )}
        {toggle(
          'giftRecipientAlerts',
          t('Gift bomb recipients'),
          t(
            'Twitch and Kick also send a sub for each person who got a gifted sub. Off: one alert for the gifter ("gifted 5 subs"). On: each recipient gets a "subscribed" alert too.',
          ),
        )}
      </CollapsibleCard>
      <CollapsibleCard
        id="alertPlatforms"
        title={t('Platforms')}
        hint={kofiHint()}
        summary={howManyOn(chosen.length, ALERT_PLATFORMS.length)}
      >
        <PlatformTogglePills
          value={platforms}
          keys={ALERT_PLATFORMS}
          onChange={pressed => changeBox({ platforms: { ...platforms, ...pressed } })}
        />
      </CollapsibleCard>
      <CollapsibleCard id="alertEvents" title={t('Events')} summary={howManyOn(shown.length, types.length)}>
        <MutedText>
          {t(
            'Pick which kinds of alerts show on stream. Only kinds your chosen platforms can send are listed, for example gifts for TikTok.',
          )}
        </MutedText>
        {chosen.length === 0 ? (
          <MutedText>{t('No events to show. Select at least one platform above.')}</MutedText>
        ) : (
          <div className="sd-toggle-pills">
            {types.map(type => (
              <TogglePill
                key={type}
                label={typeLabel(type)}
                checked={isTypeOn(box.eventTypes, type)}
                onChange={on => changeBox({ eventTypes: { ...box.eventTypes, ...turnType(type, on) } })}
              />
            ))}
          </div>
        )}
      </CollapsibleCard>
    </>
  );
}
