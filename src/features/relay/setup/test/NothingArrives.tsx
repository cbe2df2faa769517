/*
 * Builds a fold of questions and answers for a stream that doesn't arrive. `rowsOf` chooses the
 * rows by the kind of source first and by the road after that, and `wayBack` supplies the one
 * button that leads back to the right setup screen. Rows are plain data, built anew on each
 * render, and `NothingArrives` draws them with a closing row that is there for everybody. Whether
 * the fold is open follows `isStuck`, though a click can change it in between.
 */
import { sentences } from '#shared/sentences.ts';
import './test.css';
import { ChevronDown } from 'lucide-react';
import { type ReactNode, useEffect, useState } from 'react';
import { capitalize, streamAppById } from '#shared/streamApps/index.ts';
import { Collapse } from '../../../../components/motion/index.ts';
import { BoldText, CopyField, ExternalLink, fillSlot } from '../../../../components/widgets/index.ts';
import { t } from '../../../../i18n/index.ts';
import { SpeedLink } from '../../speed/SpeedLink.tsx';
import { untickEnhanced } from '../obs/untickEnhanced.ts';
import { phoneKeyNote, takesSrtla } from '../phone/fields.tsx';
import { StreamKeyField } from '../pieces/index.ts';
import type { Screen } from '../screens.ts';
import type { Flow } from '../useFlow.ts';

interface HelpProps {
  flow: Flow;
  goTo: (screen: Screen) => void;
}

/**
 * A row may be a question alone: hints put their whole text there and have no answer.
 */
interface Row {
  /**
   * Also the React key, so no two rows shown together may ask the same. The plugin and the paste
   * rows share a question, but are never in one list.
   */
  question: string;
  answer?: ReactNode;
  /** What the answer has pasted. */
  field?: ReactNode;
  button?: { label: string; onClick: () => void };
}

/**
 * The double asterisks are for `BoldText`, which the answers with such names are wrapped in.
 */
const bold = (name: string) => `**${name}**`;

/** Back to where the stream's way to Sendaro was set up. */
export function wayBack({ flow: { road, mode }, goTo }: HelpProps) {
  const pasteAgain = t('Copy the server and key again');
  switch (road) {
    case 'plugin':
      return { label: t('Get the plugin again'), onClick: () => goTo('install') };
    case 'here':
      return { label: t(mode?.setUp ?? ''), onClick: () => goTo('obs') };
    case 'phone':
      return { label: t('Add the stream again'), onClick: () => goTo('phoneStream') };
    // Takes the roads "paste" and "app" and whatever has no case above, a missing road included.
    // Only "app" goes to its own key screen.
    default:
      return { label: pasteAgain, onClick: () => goTo(road === 'app' ? 'key' : 'paste') };
  }
}

/**
 * A function, so that the text is translated when the rows are built and not when the module
 * loads.
 */
const failedToConnect = () => t('OBS says it failed to connect');

/**
 * The button sits on the first row, the one about a missing plugin, since that is what going back
 * to the install screen mends. With `isCopy`, the last answer is about the service set in OBS
 * instead of the dock's button.
 */
const pluginRows = ({ isCopy }: Flow, button: Row['button']): Row[] => [
  {
    question: t("There's no Sendaro dock in OBS"),
    answer: (
      <BoldText>
        {t(
          "Look under {menu} first. If it isn't there, the plugin isn't installed: close OBS, run its installer, then open OBS again.",
          { menu: bold('Docks → Sendaro') },
        )}
      </BoldText>
    ),
    button,
  },
  {
    question: t('The dock asks me to sign in'),
    answer: (
      <BoldText>
        {t(
          'Press {button} in the dock and approve it in the browser that opens. Use this same Sendaro account.',
          { button: bold(t('Sign in with your browser')) },
        )}
      </BoldText>
    ),
  },
  {
    question: failedToConnect(),
    answer: (
      <BoldText>
        {isCopy
          ? t('In OBS, Settings → Stream → Service must be Twitch.')
          : t('Press {button} in the Sendaro dock, then {start} again.', {
              button: bold(t('Point OBS at Sendaro')),
              start: bold(t('Start Streaming')),
            })}
      </BoldText>
    ),
  },
];

/**
 * Here the button goes with the failed connection, because pasting server and key again is the way
 * out of that one.
 */
const pasteRows = (button: Row['button']): Row[] => [
  {
    question: failedToConnect(),
    answer: (
      <BoldText>
        {t(
          'In {place}, Service must be {custom}, with the server and stream key pasted whole: no spaces at either end.',
          { place: bold(t('Settings → Stream')), custom: bold(t('Custom… [obs]')) },
        )}
      </BoldText>
    ),
    button,
  },
  {
    question: t('OBS says "No config URL available"'),
    answer: (
      <BoldText>
        {sentences([t('Open {place} in OBS.', { place: bold(t('Settings → Stream')) }), untickEnhanced()])}
      </BoldText>
    ),
  },
];

const phoneHints = () => [
  t('The server, port and stream ID (or the address) must be pasted whole, no spaces at either end.'),
  t(
    "Start streaming in your app and make sure the phone has signal. If it can't connect, try the other connection: mobile data or Wi-Fi.",
  ),
  t('Made a new stream key? Add the stream again: the old one stopped working.'),
];

/**
 * The field names belong to the picked app and are translated before they go into the sentence.
 * The line about a new key is only for streams that go to the cloud.
 */
const appHints = ({ app: { serverField = '', keyField = '' }, isCloud }: Flow) => [
  t(
    'The server goes into {serverField} and the stream key into {keyField}, each pasted whole, no spaces at either end.',
    { serverField: t(serverField), keyField: t(keyField) },
  ),
  ...(isCloud ? [t('Made a new stream key? The old one stopped working: paste the new one.')] : []),
];

/** An address that works where the usual one doesn't. */
function otherAddress({ relay, status, isCloud, kind, app, phone }: Flow): Row[] {
  // The empty object lets this run before there is a status; all addresses are then undefined and
  // no row comes out.
  const { server, secureServer, srt, srtla } = status?.ingest ?? {};
  if (kind === 'phone') {
    // Plain SRT is only offered as a way out of SRTLA: the service must give both addresses, and a
    // picked app must be one that takes SRTLA. Otherwise the row would be about something the
    // streamer doesn't use.
    if (!srtla || !srt?.server || !phone.app || !takesSrtla(phone.app)) return [];
    const name = t('SRT address');
    return [
      {
        question: t('Nothing arrives over SRTLA'),
        answer: t('Try plain SRT, over one connection: paste this address into your app instead.'),
        field: (
          <StreamKeyField
            relay={relay}
            name={name}
            value={srt.server}
            canRenew={false}
            renewedNote={phoneKeyNote()}
          />
        ),
      },
    ];
  }
  // Only for a cloud stream from an app marked `secure`, and only where both addresses are known.
  // The row then offers `server`, the plain one.
  if (!isCloud || !app.secure || !secureServer || !server) return [];
  return [
    {
      question: t('{app} refuses an address with rtmps://', { app: capitalize(t(app.short)) }),
      answer: t("Use this plain RTMP server instead (it isn't encrypted, but works everywhere)."),
      field: <CopyField value={server} name={t('server')} copyText />,
    },
  ];
}

/**
 * Added only for a stream that doesn't go to the cloud, where this PC's own upload carries the
 * copies.
 */
const keepsDropping = (): Row => ({
  question: t('Platforms keep dropping'),
  answer: fillSlot(
    t('Your upload carries a copy for each platform. Run the {x} to see whether it can.'),
    <SpeedLink>{t('speed test')}</SpeedLink>,
  ),
});

function rowsOf(props: HelpProps): Row[] {
  const { flow } = props;
  const button = wayBack(props);
  // Each text becomes a question without an answer, and only the first gets the button: three
  // phone hints make three rows with one button at the top. For the others the spread of `false`
  // adds nothing.
  const hints = (texts: readonly string[]) =>
    texts.map((question, at) => ({ question, ...(at === 0 && { button }) }));
  // Phone and app are settled by kind and return here, so the code below deals with OBS alone.
  if (flow.kind === 'phone') return [...hints(phoneHints()), ...otherAddress(flow)];
  if (flow.kind === 'app') return [...hints(appHints(flow)), ...otherAddress(flow)];
  const noObs: Row = {
    question: t("I don't have OBS yet"),
    answer: (
      <>
        {t('OBS Studio is free. Install it, open it once, then come back here.')}{' '}
        <ExternalLink href={streamAppById('obs').site}>{t('Get OBS Studio')}</ExternalLink>
      </>
    ),
  };
  // The tips belong to the picked mode. Without one, only the row about getting OBS is left, and
  // no button with it.
  if (flow.road === 'here') return [noObs, ...hints(flow.mode?.tips.map(tip => t(tip)) ?? [])];
  // Any road but the plugin gets the paste rows, the same fallback as in `wayBack`.
  return [noObs, ...(flow.road === 'plugin' ? pluginRows(flow, button) : pasteRows(button))];
}

/** The usual causes, each with its way out. It opens by itself for whoever waits too long. */
export function NothingArrives({ isStuck = false, ...props }: HelpProps & { isStuck?: boolean }) {
  const [isOpen, setOpen] = useState(isStuck);
  // Runs whenever `isStuck` changes, in both directions: it opens the fold when the wait gets too
  // long and closes it when that ends, whatever was clicked before. Between changes, the
  // streamer's own click holds.
  useEffect(() => setOpen(isStuck), [isStuck]);
  return (
    <div className="guide-fold">
      <button type="button" aria-expanded={isOpen} onClick={() => setOpen(!isOpen)}>
        {t('Nothing showing up?')}
        <ChevronDown className="sd-chevron" size={15} aria-hidden="true" />
      </button>
      <Collapse show={isOpen}>
        <ul className="guide-help">
          {[...rowsOf(props), ...(props.flow.isCloud ? [] : [keepsDropping()])].map(
            ({ question, answer, field, button }) => (
              <li key={question}>
                <b>{question}</b>
                {answer && <p>{answer}</p>}
                {field}
                {button && (
                  <button type="button" className="ui-btn-secondary ui-btn-sm" onClick={button.onClick}>
                    {button.label}
                  </button>
                )}
              </li>
            ),
          )}
          <li>
            <b>{t('Still nothing?')}</b>
            <p>
              {props.flow.isCloud
                ? fillSlot(
                    t(
                      'Run the {x}: it checks that your internet reaches Sendaro. Or ask in the chat bubble at the bottom right.',
                    ),
                    <SpeedLink>{t('speed test')}</SpeedLink>,
                  )
                : t('Ask in the chat bubble at the bottom right.')}
            </p>
          </li>
        </ul>
      </Collapse>
    </div>
  );
}
