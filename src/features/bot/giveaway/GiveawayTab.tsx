/*
 * Lets the streamer set the rules of a keyword giveaway, open and close it, draw winners and reset
 * it. useGiveaway holds the status that the app reports and sends the actions, while the page
 * keeps its own draft of the rules in form. The draft is filled in from the first status that
 * arrives, and later ones leave it alone, so a poll does not overwrite what is being typed. It
 * goes to the app only when entries are opened, and its fields are locked for as long as they stay
 * open.
 */
import '../parts/parts.css';
import './giveaway.css';
import { useState } from 'react';
import type { GiveawayView } from '#shared/contract/bot.ts';
import { platformLabel } from '#shared/platforms/list.ts';
import type { Switches } from '#shared/settings/rules.ts';
import {
  ConfirmButton,
  PlatformTogglePills,
  SectionCard,
  SelectMenu,
} from '../../../components/controls/index.ts';
import { comma, t } from '../../../i18n/index.ts';
import { useStreamAppWords } from '../../../live/useStreamAppWords.ts';
import { BotRow, NumberRow, SwitchLine } from '../parts/rows.tsx';
import { GIVEAWAY_PLATFORMS } from './platforms.ts';
import { Status } from './Status.tsx';
import { type Giveaway, useGiveaway } from './useGiveaway.ts';

/**
 * The draft of the rules. It is posted as it stands when entries open, so its fields have to match
 * what the open action of useGiveaway takes.
 */
interface Form {
  keyword: string;
  subLuck: number;
  who: GiveawayView['rules']['who'];
  platforms: Switches;
}
/**
 * The draft when no giveaway runs: one entry each, for everyone, from every platform of the list.
 * Its keyword doubles as the placeholder and as the fallback in formOf.
 */
const EMPTY: Form = {
  keyword: '!enter',
  subLuck: 1,
  who: 'everyone',
  platforms: Object.fromEntries(GIVEAWAY_PLATFORMS.map(id => [id, true])),
};

/**
 * Turns the rules of a running giveaway into a draft. Platforms are laid over the ones that are
 * all on, so a platform that the rules leave out counts as on: { kick: false } switches off kick
 * alone, and rules without platforms leave every switch on.
 */
const formOf = ({ keyword, subLuck, rules: { who, platforms } }: GiveawayView): Form => ({
  keyword: keyword || EMPTY.keyword,
  subLuck,
  who,
  platforms: { ...EMPTY.platforms, ...platforms },
});

/** Why nobody can be drawn; empty when somebody can. */
function drawBlocker(status: GiveawayView | null) {
  // Until the first answer there is nothing to draw from, so this blocks the draw button as well.
  if (!status) return t('Checking the giveaway…');
  if (status.count === 0) return t('Nobody has entered yet');
  // Reached only when somebody has entered, so nobody remaining means that they have all won: with
  // 3 entrants and 3 winners a draw is blocked until someone else enters or a new giveaway starts.
  return status.remaining === 0 ? t('Everyone who entered has already won') : '';
}

/**
 * The draft goes along for the open button, which posts it and needs a platform switched on in it.
 * The reveal switch is not part of the rules and goes with each draw instead.
 */
interface ButtonsProps {
  giveaway: Giveaway;
  form: Form;
  reveal: boolean;
}

/**
 * Works out the reasons against opening and drawing first, then uses each one both to disable its
 * button and as that button's title. An empty string means that nothing stands in the way. The
 * missing status of the first moments counts as closed, with no entrants and no winners.
 */
function Buttons({ giveaway: { status, running, open, close, draw, reset }, form, reveal }: ButtonsProps) {
  const isOpen = status?.open ?? false;
  const hasEntrants = (status?.count ?? 0) > 0;
  const hasWinners = (status?.winners.length ?? 0) > 0;
  // While one request runs the buttons for the others are disabled too, so two actions from here
  // do not overlap.
  const isBusy = running !== null;
  const cantOpen = Object.values(form.platforms).some(Boolean)
    ? ''
    : t('Switch on at least one platform to enter from');
  const cantDraw = drawBlocker(status);
  // The one reason written out beside the buttons. While entries are closed a lack of platforms
  // comes before the reason against drawing; while they are open the platforms no longer matter.
  // Before the first answer nothing is written, although the draw button already carries its
  // reason as a title.
  const blocker = status && ((!isOpen && cantOpen) || cantDraw);
  // The wheel is named only when it was asked for and its overlay is open; otherwise the draw is
  // worded as a plain one.
  const drawing = reveal && status?.wheelOpen ? t('Spinning the wheel…') : t('Drawing…');
  const openTitle = hasEntrants
    ? t('Starts a new giveaway: the current entrants and winners are cleared')
    : t('Open entries and announce the keyword in chat');
  const drawTitle = hasWinners
    ? t('Draw another winner from the people who have not won')
    : t('Pick a winner');

  // Open and close share one place, picked by the status. The main button style moves along with
  // the next likely step: to opening while nobody has entered, and to drawing once there is
  // someone left to draw.
  return (
    <div className="sd-line">
      {isOpen ? (
        <button
          type="button"
          className="ui-btn-secondary"
          disabled={isBusy}
          title={t('Stop taking entries. Everyone already entered stays in the draw.')}
          onClick={close}
        >
          {running === 'close' ? t('Closing…') : t('Close entries')}
        </button>
      ) : (
        <button
          type="button"
          className={hasEntrants ? 'ui-btn-secondary' : 'ui-btn'}
          disabled={isBusy || cantOpen !== ''}
          title={cantOpen || openTitle}
          onClick={() => open(form)}
        >
          {running === 'open' ? t('Opening…') : hasEntrants ? t('Open a new one') : t('Open')}
        </button>
      )}
      <button
        type="button"
        className={hasEntrants && !cantDraw ? 'ui-btn' : 'ui-btn-secondary'}
        disabled={isBusy || cantDraw !== ''}
        title={cantDraw || drawTitle}
        onClick={() => draw(reveal)}
      >
        {running === 'draw' ? drawing : hasWinners ? t('Draw another') : t('Draw winner')}
      </button>
      <ConfirmButton
        className="ui-btn-ghost"
        disabled={isBusy || !(isOpen || hasEntrants)}
        title={isOpen || hasEntrants ? t('Clear all entrants and winners') : t('Nothing to reset')}
        confirmTitle={t('Click again to reset the giveaway')}
        confirmContent={t('Click again to reset')}
        onConfirm={reset}
      >
        {t('Reset')}
      </ConfirmButton>
      {blocker && <span className="sd-hint">{blocker}.</span>}
    </div>
  );
}

/**
 * Says where the opening and the winner will be announced. An empty list does not block the
 * giveaway, so the text then says to read the winner out.
 */
function announceText({ canAnnounce }: GiveawayView) {
  return canAnnounce.length > 0
    ? t('Announced in: {platforms}.', { platforms: canAnnounce.map(platformLabel).join(comma()) })
    : t(
        'The bot cannot post in any chat right now, so the opening and the winner are not announced. You can still run the giveaway and read the winner out.',
      );
}

export default function GiveawayTab() {
  const giveaway = useGiveaway();
  const { status } = giveaway;
  const { name: app, Sources: sources } = useStreamAppWords();
  // Null until the first status or the first edit, whichever comes first. That null is what lets
  // the draft be filled in just once.
  const [form, setForm] = useState<Form | null>(null);
  const [reveal, setReveal] = useState(false);
  // Filled in once, by what the first answer says of a giveaway that runs.
  if (!form && status) setForm(status.open || status.count > 0 ? formOf(status) : EMPTY);
  // Stands in until the draft exists, so the inputs have values from the first render on.
  const shown = form ?? EMPTY;
  // Builds on what is shown and not on form, which may still be null. An edit made before the
  // first answer therefore yields a whole draft, and that answer no longer replaces it.
  const change = (fields: Partial<Form>) => setForm({ ...shown, ...fields });
  // Depends on open alone: once entries are closed the fields can be edited again, even with
  // entrants left, and the edits count for the next opening.
  const isFixed = status?.open ?? false;

  // The reveal switch and the buttons work from the same status as the card below them, so a new
  // answer updates both cards together.
  return (
    <>
      <SectionCard
        title={t('Keyword giveaway')}
        hintInline={t(
          "Viewers enter by typing the keyword in chat, once each. Each draw picks someone who hasn't won yet, so drawing again is a re-roll or a second prize. Entrants and winners survive an app restart.",
        )}
      >
        <BotRow label={t('Keyword')}>
          <input
            className="ui-input bot-short"
            maxLength={60}
            autoComplete="off"
            spellCheck={false}
            translate="no"
            placeholder={EMPTY.keyword}
            disabled={isFixed}
            value={shown.keyword}
            onChange={({ target }) => change({ keyword: target.value })}
          />
        </BotRow>
        <BotRow label={t('Who can enter')}>
          <SelectMenu
            size="md"
            disabled={isFixed}
            value={shown.who}
            options={[
              { value: 'everyone', label: t('Everyone') },
              { value: 'subs', label: t('Subscribers and members only') },
            ]}
            onChange={who => change({ who })}
          />
        </BotRow>
        <BotRow
          wide
          label={t('Enter from')}
          hint={t('Chats the keyword counts in. Someone typing it anywhere else is not entered.')}
        >
          <PlatformTogglePills
            value={shown.platforms}
            keys={GIVEAWAY_PLATFORMS}
            disabledKeys={isFixed ? GIVEAWAY_PLATFORMS : []}
            onChange={flipped => change({ platforms: { ...shown.platforms, ...flipped } })}
          />
        </BotRow>
        <NumberRow
          label={t('Sub luck')}
          hint={t('Entries each subscriber or member gets. 1 means the same chance as everyone else.')}
          min={1}
          max={10}
          disabled={isFixed}
          value={shown.subLuck}
          onChange={subLuck => change({ subLuck })}
        />
        {isFixed && (
          <p className="sd-hint">
            {t('Rules are fixed while entries are open. Close and reset to change them.')}
          </p>
        )}
        <SwitchLine
          label={t('Spin the wheel')}
          description={
            status && !status.wheelOpen
              ? t(
                  "The Spin wheel overlay isn't open, so a draw would name the winner straight away. Add it in {app} ({sources}, Spin wheel) to use this.",
                  { app, sources },
                )
              : t('Spins the Spin wheel overlay to the winner. Chat hears the name once the wheel stops.')
          }
          checked={reveal}
          onChange={setReveal}
        />
        <Buttons giveaway={giveaway} form={shown} reveal={reveal} />
        {status && <p className="sd-hint">{announceText(status)}</p>}
      </SectionCard>
      {status && <Status status={status} />}
    </>
  );
}
