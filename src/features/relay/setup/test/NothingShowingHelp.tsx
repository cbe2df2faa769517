/*
 * Builds the list of usual causes for a test that shows nothing, each with an answer, a button or
 * just the question. Control starts in NothingShowingHelp, which asks rowsOf for the rows. For an
 * OBS stream rowsOf takes the hand-written rows of obsRows, and for anything else it turns the
 * hints of checkWording into rows. One last row, with the speed test, closes the list whatever
 * came before it. Nothing is stored here: the buttons only call goTo with the name of another
 * setup screen.
 */
import type { ReactNode } from 'react';
import type { FullRelayStatus } from '#shared/contract/relay.ts';
import { streamAppById } from '#shared/streamApps/index.ts';
import { BoldText, ExternalLink, fillSlot, SiteLink } from '../../../../components/widgets/index.ts';
import { t } from '../../../../i18n/index.ts';
import { untickEnhanced } from '../obs/untickEnhanced.ts';
import { checkWording, ingestWording } from './checkWording.ts';

/** How OBS is set up: with the Sendaro plugin, or with a server and key that are pasted. */
export type ObsRoad = 'plugin' | 'paste';
/**
 * The two screens a row can send the streamer to; the parent does the actual switching.
 */
export type GoTo = (screen: 'install' | 'paste') => void;

interface HelpProps {
  status: FullRelayStatus | null;
  how: ObsRoad;
  goTo: GoTo;
}

/**
 * The question is also the React key of its row, so two rows of one list must not share the same
 * question.
 */
interface Row {
  question: string;
  answer?: ReactNode;
  button?: { label: string; onClick: () => void };
}

const bold = (name: string) => `**${name}**`;

/**
 * Reads how and goTo only; the status has already done its work in rowsOf. The row for people
 * without OBS comes first on both roads.
 */
function obsRows({ how, goTo }: HelpProps): Row[] {
  const noObs: Row = {
    question: t("I don't have OBS yet"),
    answer: (
      <>
        {t('OBS Studio is free. Install it, open it once, then come back here.')}{' '}
        <ExternalLink href={streamAppById('obs').site}>{t('Get OBS Studio')}</ExternalLink>
      </>
    ),
  };
  if (how === 'paste') {
    return [
      noObs,
      {
        question: t('OBS says it failed to connect'),
        answer: (
          <BoldText>
            {t(
              'In {place}, Service must be {custom}, with the server and stream key pasted whole: no spaces at either end.',
              { place: bold('Settings → Stream'), custom: bold('Custom…') },
            )}
          </BoldText>
        ),
        button: { label: t('Copy the server and key again'), onClick: () => goTo('paste') },
      },
      {
        question: t('OBS says "No config URL available"'),
        answer: (
          <BoldText>
            {`${t('Open {place} in OBS.', { place: bold('Settings → Stream') })} ${untickEnhanced()}`}
          </BoldText>
        ),
      },
    ];
  }
  // Only the plugin road gets here. One question is worded the same as on the paste road, but its
  // way out is a button in the dock, as there is no key to paste.
  return [
    noObs,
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
      button: { label: t('Get the plugin again'), onClick: () => goTo('install') },
    },
    {
      question: t('The dock asks me to sign in'),
      answer: (
        <BoldText>
          {t(
            'Press {button} in the dock and approve it in the browser that opens. Use this same Sendaro account.',
            { button: bold('Sign in with your browser') },
          )}
        </BoldText>
      ),
    },
    {
      question: t('OBS says it failed to connect'),
      answer: (
        <BoldText>
          {t('Press {button} in the Sendaro dock, then {start} again.', {
            button: bold('Point OBS at Sendaro'),
            start: bold('Start Streaming'),
          })}
        </BoldText>
      ),
    },
  ];
}

function rowsOf(props: HelpProps): Row[] {
  // A status that hasn't loaded counts as an empty one, so the wording helpers still get an object
  // to read.
  const ingest = props.status ?? {};
  const { kind } = ingestWording(ingest);
  if (kind === 'obs') return obsRows(props);
  const label = kind === 'phone' ? t('Add the stream again') : t('Copy the server and key again');
  // Only the first hint carries the button. Three hints give three rows and one button; for the
  // others the spread of false adds nothing. With no hints, just the closing row is left.
  return checkWording(ingest).hints.map((question, at) => ({
    question,
    ...(at === 0 && { button: { label, onClick: () => props.goTo('paste') } }),
  }));
}

/** The usual causes, each with its way out. */
export const NothingShowingHelp = (props: HelpProps) => (
  <ul className="guide-help">
    {rowsOf(props).map(({ question, answer, button }) => (
      <li key={question}>
        <b>{question}</b>
        {answer && <p>{answer}</p>}
        {button && (
          <button type="button" className="ui-btn-secondary ui-btn-sm" onClick={button.onClick}>
            {button.label}
          </button>
        )}
      </li>
    ))}
    <li>
      <b>{t('Still nothing?')}</b>
      <p>
        {fillSlot(
          t(
            'Run the {x}: it checks that your internet reaches Sendaro. Or ask in the chat bubble at the bottom right.',
          ),
          <SiteLink to="/dashboard/speed">{t('speed test')}</SiteLink>,
        )}
      </p>
    </li>
  </ul>
);
