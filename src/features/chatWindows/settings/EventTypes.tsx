/*
 * Lets the streamer choose which events a chat window shows, on two levels. The switch of a row
 * writes eventTypes and rules everywhere; the buttons inside the row write eventTypesByPlatform,
 * which holds the platforms left out. EventTypes keeps track of the open row, while each EventType
 * reads and changes the settings of its section itself. A row that is off keeps its platform
 * choices but disables their buttons.
 */
import './eventTypes.css';
import { ChevronRight } from 'lucide-react';
import { useState } from 'react';
import { platformLabel, queryPlatforms } from '#shared/platforms/list.ts';
import { DEFAULTS } from '#shared/settings/index.ts';
import {
  CollapsibleCard,
  howManyOn,
  Notice,
  NoticeButton,
  Switch,
} from '../../../components/controls/index.ts';
import { Collapse } from '../../../components/motion/index.ts';
import { formatList } from '../../../i18n/formatList.ts';
import { t } from '../../../i18n/index.ts';
import { platformDescriptor } from '../../../theme/platforms.ts';
import { useWindowSection, type WindowCardsProps, type WindowKey } from './section.ts';
import { eventKindWords } from './words.ts';

/**
 * The defaults of the VR window set the rows, their order and the total in the summary, for both
 * windows alike.
 */
const TYPES = Object.keys(DEFAULTS.settings.vrChatOverlay.eventTypes);
/**
 * Worked out once on load, so the buttons keep the same order in each row.
 */
const PLATFORMS = queryPlatforms({ kind: 'streaming', order: 'chat' });
/** Where tips come from: those of a tip service belong to no platform. */
const TIPPED: Readonly<Record<string, readonly string[]>> = {
  tip: ['kick', 'facebook', 'rumble'],
  kofi_tip: [],
};

/**
 * The open state comes from the parent, which closes one row when another opens.
 */
interface EventTypeProps {
  section: WindowKey;
  type: string;
  isOpen: boolean;
  onToggle: () => void;
}

/** One kind of event: on or off everywhere, and off for single platforms. */
function EventType({ section, type, isOpen, onToggle }: EventTypeProps) {
  const { settings, change } = useWindowSection(section);
  const { eventTypes, eventTypesByPlatform: byPlatform = {} } = settings;
  const { label, hint } = eventKindWords(type);
  // A type missing from the settings counts as off.
  const isOn = eventTypes[type] === true;
  // The other way round than the switch: only a stored false leaves a platform out, and a missing
  // entry means that it shows.
  const isLeftOut = (platform: string) => byPlatform[platform]?.[type] === false;
  // A type without an entry in TIPPED gives undefined, which ?? turns into true, so all platforms
  // stay. For tip three can remain; for kofi_tip the empty list leaves none, and the row cannot be
  // opened.
  const platforms = PLATFORMS.filter(({ id }) => TIPPED[type]?.includes(id) ?? true);
  const leftOut = platforms.filter(({ id }) => isLeftOut(id));

  // Flips one platform for this type. With { raid: false, sub: false } stored for a platform,
  // including raid again leaves { sub: false }; a second click puts raid: false back.
  function toggle(platform: string) {
    // Takes this type out of a copy, so that including it again removes the key instead of storing
    // true.
    const { [type]: _, ...others } = byPlatform[platform] ?? {};
    const own = isLeftOut(platform) ? others : { ...others, [type]: false };
    // Both levels are copied, which keeps the choices for other platforms and other types.
    change({ eventTypesByPlatform: { ...byPlatform, [platform]: own } });
  }

  return (
    <li className="event-type">
      <div>
        <button
          type="button"
          title={hint && t(hint)}
          aria-expanded={platforms.length > 0 ? isOpen : undefined}
          disabled={platforms.length === 0}
          onClick={onToggle}
        >
          <ChevronRight size={14} aria-hidden="true" />
          <span>
            {t(label)}
            {leftOut.length > 0 && (
              <small>
                {t('hidden on {platforms}', { platforms: formatList(leftOut.map(one => one.label)) })}
              </small>
            )}
          </span>
        </button>
        <Switch
          ariaLabel={t(label)}
          checked={isOn}
          onChange={on => change({ eventTypes: { ...eventTypes, [type]: on } })}
        />
      </div>
      <Collapse show={isOpen}>
        <p className="sd-hint">{isOn ? t('Show on') : t('Global off: pills inactive')}</p>
        <div className="event-platforms">
          {platforms.map(({ id }) => {
            const platform = platformLabel(id);
            const isOut = isLeftOut(id);
            return (
              <button
                key={id}
                type="button"
                aria-pressed={!isOut}
                disabled={!isOn}
                title={
                  isOut
                    ? t('{platform}: excluded: click to include', { platform })
                    : t('{platform}: included: click to exclude', { platform })
                }
                style={{ '--own': platformDescriptor(id).color ?? undefined }}
                onClick={() => toggle(id)}
              >
                {platform}
              </button>
            );
          })}
        </div>
      </Collapse>
    </li>
  );
}

export function EventTypes({ section }: WindowCardsProps) {
  const { settings, change } = useWindowSection(section);
  // The type whose row is open, or an empty string for none; one value is enough because at most
  // one row is open at a time.
  const [open, setOpen] = useState('');
  return (
    <CollapsibleCard
      id="windowEvents"
      summary={howManyOn(TYPES.filter(type => settings.eventTypes[type]).length, TYPES.length)}
      title={t('Event types')}
      hintInline={t(
        'The switch turns an event on or off everywhere. Click a row to turn it off for single platforms. The cards for gifts, subs and tips have switches of their own, under Alerts.',
      )}
    >
      {!settings.showEvents && (
        <Notice
          tone="warning"
          action={
            <NoticeButton onClick={() => change({ showEvents: true })}>{t('Show events')}</NoticeButton>
          }
        >
          {t('This window shows no events at all just now.')}
        </Notice>
      )}
      <ul>
        {TYPES.map(type => (
          <EventType
            key={type}
            section={section}
            type={type}
            isOpen={open === type}
            onToggle={() => setOpen(open === type ? '' : type)}
          />
        ))}
      </ul>
    </CollapsibleCard>
  );
}
