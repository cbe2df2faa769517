/*
 * Draws one destination with its state in words and the buttons that its state allows. The relay's
 * status, the destination and the answer of `whileLive` go into one wording, which feeds both the
 * visible line and the sentence for screen readers. Each button hands the destination's id to a
 * method of `relay` and is disabled while that is busy; editing is left to the parent.
 */
import '../relay.css';
import './destinations.css';
import { Pencil } from 'lucide-react';
import type { RelayDestinationStatus } from '#shared/contract/relay.ts';
import { DeleteButton, IconButton, StatusPill, Switch } from '../../../components/controls/index.ts';
import { PlatformMark } from '../../../components/widgets/index.ts';
import { t } from '../../../i18n/index.ts';
import { leftOut } from '../setup/pieces/places.ts';
import type { RelayState } from '../state/useRelay.ts';
import { destinationSay, destinationStatusText } from '../wording/destination.ts';
import { destinationName } from './destinationName.ts';
import { PlatformHelp } from './PlatformHelp.tsx';

/**
 * In these states the row offers Stop and its delete button is disabled, so a destination has to
 * be stopped before it can be removed.
 */
const ACTIVE = ['live', 'connecting', 'reconnecting'];
/**
 * Start is offered for these, but only while both the relay and the destination are turned on. A
 * state in neither list, such as `off`, gets neither button.
 */
const RESTARTABLE = ['paused', 'failed', 'stopped'];

interface DestinationRowProps {
  relay: RelayState;
  destination: RelayDestinationStatus;
  onEdit: () => void;
}

/** Whether viewers see the stream on one platform, with all that can be done about it. */
export function DestinationRow({ relay, destination, onEdit }: DestinationRowProps) {
  const { isBusy, status, isPassedBy, presets } = relay;
  const { id, platform, name, label, state, enabled, feed } = destination;
  // Until the status has come, the relay counts as off, so no Start button shows.
  const isRelayOn = status?.enabled ?? false;
  const isActive = ACTIVE.includes(state);
  // Goes into the spoken labels, because "Edit" or "Remove" alone would sound the same on each
  // row.
  const called = destinationName(destination);
  const goLiveHelp = presets.find(preset => preset.id === platform)?.goLiveHelp;
  // Tells the wording how this destination fares with the stream that is running. Undefined means
  // there is nothing special to say, which is also the answer before the status has come.
  function whileLive() {
    if (!status) return;
    // The `&&` binds before the `?`, so both must hold: the main feed is online and this
    // destination takes the vertical one. One with the feed `main` gets undefined here.
    if (!isPassedBy) return status.feeds.main.online && feed === 'vertical' ? 'no vertical' : undefined;
    // With `isPassedBy` set, what counts is whether `leftOut` lists this id: if it does, the
    // answer is "gets nothing", otherwise "has it". The feed plays no part here.
    return leftOut(status, []).some(one => one.id === id) ? 'gets nothing' : 'has it';
  }
  const wording = destinationStatusText(destination, {
    isRelayOn,
    ingestSource: status?.ingestSource,
    youtubeLive: status?.youtubeLive,
    whileLive: whileLive(),
  });
  const { text, tone } = wording;
  // The hidden status at the end is drawn in each state, because screen readers announce a change
  // inside a live region that is already there more reliably than a region that appears along with
  // its text. A `retired` destination loses its switch and its pencil but can still be removed.
  return (
    <li className="relay-row" data-off={state === 'off' || undefined}>
      <PlatformMark platform={platform} label={t(label)} size={32} />
      <span className="relay-row-name">
        <b>{name || t(label)}</b>
        {name && name !== label && <small>{t(label)}</small>}
        {feed === 'vertical' && <StatusPill dot={false}>{t('Vertical')}</StatusPill>}
      </span>
      <div className="relay-row-actions">
        {isActive && (
          <button
            type="button"
            className="ui-btn-secondary ui-btn-sm"
            title={t('Stop sending to this platform for this stream')}
            disabled={isBusy}
            onClick={() => relay.stopDestination(id)}
          >
            {t('Stop')}
          </button>
        )}
        {isRelayOn && enabled && RESTARTABLE.includes(state) && (
          <button
            type="button"
            className="ui-btn-secondary ui-btn-sm"
            title={t('Start sending to this platform again')}
            disabled={isBusy}
            onClick={() => relay.startDestination(id)}
          >
            {t('Start')}
          </button>
        )}
        {state !== 'retired' && (
          <>
            <Switch
              checked={enabled}
              disabled={isBusy}
              title={enabled ? t('Turn off: skip this platform') : t('Turn on')}
              ariaLabel={
                enabled ? t('Turn off {name}', { name: called }) : t('Turn on {name}', { name: called })
              }
              onChange={on => relay.toggleDestination(id, on)}
            />
            <IconButton
              small
              icon={Pencil}
              data-edits={id}
              title={t('Edit')}
              ariaLabel={t('Edit {name}', { name: called })}
              onClick={onEdit}
            />
          </>
        )}
        <DeleteButton
          small
          ariaLabel={t('Remove {name}', { name: called })}
          title={isActive ? t('Stop this platform first to remove it') : t('Remove')}
          confirmTitle={t('Click again to remove')}
          disabled={isBusy || isActive}
          onConfirm={() => relay.removeDestination(id)}
        />
      </div>
      <span className="relay-tone" data-tone={tone} title={text}>
        {text}
      </span>
      {state === 'live' && goLiveHelp && <PlatformHelp help={goLiveHelp} />}
      <span className="sd-unseen" role="status">
        {t('{name}: {why}', { name: called, why: destinationSay(wording, destination) })}
      </span>
    </li>
  );
}
