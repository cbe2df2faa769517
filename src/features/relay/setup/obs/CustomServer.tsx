/*
 * Walks the streamer through entering the relay's address in OBS by hand, on two screens: one
 * leads to OBS's stream settings, the other gives the values to paste there. Both get their
 * connection from useConnection, which matches the stored choice with the ways that the relay
 * offers at the moment. The choice is made on the second screen and stored, so the picture on the
 * first follows it when that screen is opened again. With SRT the key is part of the server
 * address, which changes the picture, the rows and what is hidden.
 */
import './obs.css';
import { useState } from 'react';
import { verbatim } from '#shared/msg.ts';
import { streamAppById } from '#shared/streamApps/index.ts';
import { SelectMenu, StatusPill } from '../../../../components/controls/index.ts';
import { giveFocus } from '../../../../components/widgets/goThere.ts';
import { BoldText, CopyField, ExternalLink } from '../../../../components/widgets/index.ts';
import { t } from '../../../../i18n/index.ts';
import { keep, recall } from '../../../../services/stored.ts';
import type { RelayState } from '../../state/useRelay.ts';
import { NumberedSteps, SetupStepBody } from '../frame/index.ts';
import { StreamKeyField } from '../pieces/index.ts';
import { UsePluginNotice } from '../plugin/PluginSteps.tsx';
import type { Flow } from '../useFlow.ts';
import { type Connection, type ConnectionType, connectionsOf, withoutKey } from './connections.ts';
import { untickEnhanced } from './untickEnhanced.ts';

/**
 * Where the chosen connection type is stored. Both screens read it through useConnection, so it
 * outlives the screen on which it was picked.
 */
const CHOSEN = 'sendaro.guide.connection';
/**
 * Puts a name between the asterisks that mark bold words in a BoldText, so the result belongs
 * inside one; elsewhere the asterisks would show.
 */
const bold = (name: string) => `**${name}**`;

/**
 * The marks in the picture count the clicks: 1 Stream, 2 Service, 3 Server, 4 Stream Key, 5 OK. An
 * element with the role "img" is read out by its label and not by its contents, so a change of
 * this order has to go into both labels as well.
 */
const Mark = ({ n }: { n: number }) => <b className="guide-mark">{n}</b>;

/** OBS's own window, with the places to click in their order. */
const ObsSettingsPicture = ({ server, keyEmpty }: { server: string; keyEmpty: boolean }) => (
  <div
    className="guide-obs-window"
    role="img"
    aria-label={
      keyEmpty
        ? t(
            "OBS's Settings window on the Stream page: Service set to Custom, then Server, Stream Key left empty, then OK",
          )
        : t(
            "OBS's Settings window on the Stream page: Service set to Custom, then Server and Stream Key, then OK",
          )
    }
  >
    <header>
      <i />
      <i />
      <i />
      {t('Settings [obs]')}
    </header>
    <ul>
      <li>{t('General [obs]')}</li>
      <li data-on>
        {t('Stream [obs]')} <Mark n={1} />
      </li>
      <li>{t('Output [obs]')}</li>
      <li>{t('Audio [obs]')}</li>
      <li>{t('Video [obs]')}</li>
    </ul>
    <dl>
      <dt>{t('Service [obs]')}</dt>
      <dd>
        <span>{t('Custom… [obs]')}</span> ▾ <Mark n={2} />
      </dd>
      <dt>{t('Server [obs]')}</dt>
      <dd>
        <span>{server || verbatim('rtmp://…')}</span> <Mark n={3} />
      </dd>
      <dt>{t('Stream Key [obs]')}</dt>
      <dd>
        <span data-dim={keyEmpty || undefined}>{keyEmpty ? t('empty') : '•'.repeat(12)}</span> <Mark n={4} />
      </dd>
    </dl>
    <footer>
      <span data-on>
        {t('OK [obs]')} <Mark n={5} />
      </span>
      <span>{t('Cancel [obs]')}</span>
    </footer>
  </div>
);

/**
 * The chosen connection has to be one of the options, because the menu shows it by its value.
 */
interface ConnectionLineProps {
  options: readonly Connection[];
  chosen: Connection;
  onChange: (value: ConnectionType) => void;
}

/**
 * Starts as one sentence with a button to change it, and turns into a menu with an explanation on
 * a click. Nothing in here closes it again: it stays open after a choice, so that the text for the
 * new one can be read.
 */
function ConnectionTypeLine({ options, chosen, onChange }: ConnectionLineProps) {
  const [isOpen, setOpen] = useState(false);
  if (!isOpen) {
    return (
      <p>
        <BoldText>
          {t('Connection: {name} ({short}).', { name: bold(t(chosen.title)), short: t(chosen.short) })}
        </BoldText>{' '}
        <button type="button" className="sd-link" onClick={() => setOpen(true)}>
          {t('Change')}
        </button>
      </p>
    );
  }
  // The usual tag of Standard speaks of Secure failing, which makes no sense where Secure isn't
  // offered. With Standard and SRT as the options, for example, Standard gets "Works with every
  // OBS" instead.
  const isOnlyPlain = chosen.value === 'standard' && !options.some(({ value }) => value === 'secure');
  return (
    <fieldset ref={giveFocus} className="sd-well sd-list" aria-label={t('How OBS connects')}>
      <SelectMenu<ConnectionType>
        ariaLabel={t('How OBS connects')}
        value={chosen.value}
        options={options.map(({ value, title }) => ({ value, label: t(title) }))}
        onChange={onChange}
      />
      <p className="sd-hint">
        <span className="relay-tone" data-tone="accent">
          {isOnlyPlain ? t('Works with every OBS') : t(chosen.tag)}.
        </span>{' '}
        {t(chosen.body)}
      </p>
    </fieldset>
  );
}

/**
 * Settles which connection applies. A stored type that the relay doesn't offer now falls back to
 * the first option without being overwritten, so it counts again once it is offered. The options
 * are empty when the relay names no server, and chosen is then undefined, which callers must
 * expect.
 */
function useConnection({ status }: RelayState) {
  const options = connectionsOf(status?.ingest);
  const [wanted, setWanted] = useState(() => recall(CHOSEN));
  return {
    options,
    chosen: options.find(({ value }) => value === wanted) ?? options[0],
    // Sets the state for this screen and stores the value for the next one. The state belongs to
    // the component that called the hook, so another one that is already mounted wouldn't notice.
    choose(value: ConnectionType) {
      setWanted(value);
      keep(CHOSEN, value);
    },
  };
}

/** The way to OBS's stream settings. */
function OpenObsSettings({ relay }: { relay: RelayState }) {
  const { chosen } = useConnection(relay);
  const isSrt = chosen?.value === 'srt';
  return (
    <div className="guide-beside">
      <div className="sd-stack">
        <NumberedSteps
          rows={[
            <BoldText key="open">
              {t('Open OBS and click {settings} (bottom right of OBS), then {stream} on the left.', {
                settings: bold(t('Settings [obs]')),
                stream: bold(t('Stream [obs]')),
              })}
            </BoldText>,
            <BoldText key="service">
              {t('Set {service} to {custom}', {
                service: bold(t('Service [obs]')),
                custom: bold(t('Custom… [obs]')),
              })}
            </BoldText>,
          ]}
        />
        <p className="sd-hint">
          {t("Don't have OBS yet? It's free:")}{' '}
          <ExternalLink href={streamAppById('obs').site}>{t('download OBS Studio')}</ExternalLink>
        </p>
      </div>
      <ObsSettingsPicture server={withoutKey(chosen?.server ?? '')} keyEmpty={isSrt} />
    </div>
  );
}

/** What goes into them. */
function PasteIntoObs({ relay }: { relay: RelayState }) {
  const { options, chosen, choose } = useConnection(relay);
  // Empty until the relay names a server; the rows are drawn all the same.
  const server = chosen?.server ?? '';
  // One set of names for several sentences: each picks the placeholders that it has, so the
  // server's sentence takes {server} and the key's takes {key}.
  const fields = { server: bold(t('Server [obs]')), key: bold(t('Stream Key [obs]')) };
  // For SRT the whole server goes through StreamKeyField rather than CopyField, as it holds the
  // key. A renewed key therefore changes the server too, and the note has to send the streamer
  // back to OBS's Server field.
  const srtRows = [
    <div key="server" className="sd-list">
      <p>
        <BoldText>
          {t(
            "Copy the server and paste it into {server}. It has your stream key in it, so it's hidden here.",
            fields,
          )}
        </BoldText>
      </p>
      <StreamKeyField
        relay={relay}
        value={server}
        name={t('server')}
        renewedNote={t(
          "New key made, so the server changed too. Paste it into OBS → Settings → Stream → Server now, or OBS won't connect.",
        )}
      />
    </div>,
    <BoldText key="key">
      {t(
        "Leave {key} empty. If there's anything in it, delete it: with SRT, the key is in the server.",
        fields,
      )}
    </BoldText>,
  ];
  // For Secure and Standard, server and key are separate: the server is shown in an ordinary copy
  // field, the key in its own. These rows also stand in while nothing is chosen. The hint about
  // going back to Standard appears with Secure alone.
  const rtmpRows = [
    <div key="server" className="sd-list">
      <p>
        <BoldText>{t('Copy the server and paste it into {server}.', fields)}</BoldText>
      </p>
      <CopyField value={server} name={t('server')} copyText />
      {chosen?.value === 'secure' && (
        <p className="sd-hint">
          <BoldText>
            {t(
              "If OBS says it can't connect, click {change} above, pick {standard} and paste that server instead.",
              { change: bold(t('Change')), standard: bold(t('Standard')) },
            )}
          </BoldText>
        </p>
      )}
    </div>,
    <div key="key" className="sd-list">
      <p>
        <BoldText>{t('Copy your stream key and paste it into {key}.', fields)}</BoldText>
      </p>
      <StreamKeyField relay={relay} />
    </div>,
  ];
  // A choice between connections is offered from two options on. Either set brings two rows, and
  // the last two are shared, so the steps count to four whichever way was chosen.
  return (
    <div className="sd-stack">
      {chosen && options.length > 1 && (
        <ConnectionTypeLine options={options} chosen={chosen} onChange={choose} />
      )}
      <NumberedSteps
        rows={[
          ...(chosen?.value === 'srt' ? srtRows : rtmpRows),
          <BoldText key="enhanced">{untickEnhanced()}</BoldText>,
          <span key="ok">
            <BoldText>{t('Click {ok}.', { ok: bold(t('OK [obs]')) })}</BoldText>{' '}
            <span className="sd-hint">{t('OBS remembers it from now on.')}</span>
          </span>,
        ]}
      />
    </div>
  );
}

/**
 * Tells the streamer that this is the way without the plugin, which matters just where the plugin
 * was offered as well. Otherwise it yields false, and React draws nothing for that.
 */
const withoutPlugin = ({ isPluginOffered }: Flow) =>
  isPluginOffered && (
    <StatusPill size="lg" dot={false}>
      {t('Without the plugin')}
    </StatusPill>
  );

/**
 * The first of the two screens. It repeats the offer of the plugin below the steps, before
 * anything has been copied by hand.
 */
export const OpenObsScreen = ({ flow }: { flow: Flow }) => (
  <SetupStepBody
    wide
    top
    lead={withoutPlugin(flow)}
    title={t("Open OBS's stream settings")}
    sub={t('Two clicks in OBS.')}
  >
    <OpenObsSettings relay={flow.relay} />
    <UsePluginNotice flow={flow} />
  </SetupStepBody>
);

/**
 * The second screen, where the connection can be changed. It relies on OBS's stream settings being
 * open from the screen before.
 */
export const PasteScreen = ({ flow }: { flow: Flow }) => (
  <SetupStepBody
    wide
    top
    lead={withoutPlugin(flow)}
    title={t('Paste the server and key')}
    sub={t('Copy two lines from here into OBS.')}
  >
    <PasteIntoObs relay={flow.relay} />
  </SetupStepBody>
);
