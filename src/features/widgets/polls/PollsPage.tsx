/*
 * The streamer's page for asking viewers. PollsPage keeps the live state, from a first request and
 * then pollUpdate events, and passes it down to PollSection and PredictionCard. A place in that
 * state that holds a poll shows its card, and an empty one shows the form. Starting a poll changes
 * nothing here directly: the form gives way when the new state arrives. Voting and the look editor
 * work on the saved settings instead.
 */
import './pollsPage.css';
import { useState } from 'react';
import type { PollState } from '#shared/contract/polls.ts';
import { plainError } from '#shared/plainError/index.ts';
import type { SavedPoll } from '#shared/settings/polls.ts';
import {
  CollapsibleCard,
  Field,
  SectionCard,
  SegmentedControl,
  SwitchRow,
} from '../../../components/controls/index.ts';
import { toast } from '../../../components/layers/index.ts';
import { Slider, SourceCard } from '../../../components/look/index.ts';
import { msg, t } from '../../../i18n/index.ts';
import { usePanel } from '../../../live/panel.ts';
import { apiPostWithToast, apiRequest } from '../../../services/api.ts';
import { useSection } from '../page/useSection.ts';
import { SLOTS } from './cards.ts';
import { EMPTY_POLL } from './draft.ts';
import { PollCard } from './PollCard.tsx';
import { type NewPoll, PollForm } from './PollForm.tsx';
import { PollLookEditor } from './PollLookEditor.tsx';
import { PredictionCard, useNeedsTwitch } from './PredictionCard.tsx';

/** Filled in when the action runs. */
const TOKENS = '{question} {winnerLabel} {winnerVotes} {totalVotes}';

/**
 * The first entry is also the one Voting falls back to. A label is either a message, which needs t
 * at render time, or a ready element for the command that must stay untranslated, so users of it
 * check for a string.
 */
const VOTE_MODES = [
  { value: 'both', label: msg('Either'), example: msg('Typing "1" or "!vote 1" both count.') },
  { value: 'number', label: msg('Number'), example: msg('Typing just the number, like "1", counts.') },
  {
    value: 'command',
    label: <span translate="no">!vote</span>,
    example: msg('Only "!vote 1" counts, so numbers in normal chat are ignored.'),
  },
] as const;

/**
 * Used until the first answer is here: with every place empty, the forms show.
 */
const NONE: PollState = { chatPoll: null, twitchPoll: null, twitchPrediction: null };

type Side = 'chat' | 'twitch';
/**
 * Where each side's poll sits in PollState. The const types let polls[SLOT[side]] be checked as a
 * real key.
 */
const SLOT = { chat: 'chatPoll', twitch: 'twitchPoll' } as const;

/**
 * The rest in each signature holds the question and options; seconds goes out as durationSec. A
 * rejected request isn't caught here, so it reaches the form, which shows its message.
 */
const start: Record<Side, (poll: NewPoll) => Promise<unknown>> = {
  chat: ({ seconds: durationSec, ...poll }) =>
    apiRequest('POST /api/polls/chat/start', { body: { ...poll, durationSec } }),
  async twitch({ seconds: durationSec, ...poll }) {
    // A poll can come back and still list places where it failed, so this is no reason to throw:
    // that would make the form report a failed start.
    const answer = await apiRequest('POST /api/polls/twitch/start', { body: { ...poll, durationSec } });
    // The poll takes the form's place: here nobody would read it.
    for (const { name, error } of answer.poll?.failedOn ?? []) {
      // If plainError has no words for it, the raw error is shown.
      toast.error(t('{name}: {why}', { name, why: plainError(error, { platform: 'Twitch' }) ?? error }));
    }
  },
};

/** The poll of one side, with the way to end it. */
function Running({ side, polls, label }: { side: Side; polls: PollState; label?: string }) {
  // Null gives no card at all, so PollSection can render the other side without checking. A poll
  // that has ended but still fills its place keeps its card and only loses the button. Ending the
  // Twitch poll takes its id, the chat poll needs none.
  const poll = polls[SLOT[side]];
  const failMessage = t("Couldn't end the poll");
  if (!poll) return null;
  return (
    <PollCard poll={poll} label={label}>
      {poll.status === 'active' && (
        <button
          type="button"
          className="ui-btn-secondary ui-btn-sm"
          onClick={() =>
            side === 'chat'
              ? apiPostWithToast('POST /api/polls/chat/end', { failMessage })
              : apiPostWithToast('POST /api/polls/twitch/end', { body: { pollId: poll.id }, failMessage })
          }
        >
          {t('End poll now')}
        </button>
      )}
    </PollCard>
  );
}

function PollSection({ polls }: { polls: PollState }) {
  // The chat form takes its usual length from here, with 60 when that is 0. The Twitch form starts
  // from 60 whatever is set.
  const { section, change } = useSection('polls');
  const needsTwitch = useNeedsTwitch();
  const [side, setSide] = useState<Side>('chat');
  // Kept here and not in PollForm, because the form is unmounted when the side changes or a poll
  // takes its place. Each side's text is still there afterwards; a typed length lives in the form
  // and is lost.
  const [drafts, setDrafts] = useState<Record<Side, SavedPoll>>({ chat: EMPTY_POLL, twitch: EMPTY_POLL });
  // A poll can run on both sides at once, so the side that isn't chosen shows its poll below, with
  // a label to tell them apart.
  const other = side === 'chat' ? 'twitch' : 'chat';
  return (
    <SectionCard title={t('Poll')}>
      <Field
        label={t('Kind of poll')}
        hintInline={
          side === 'chat'
            ? t('Viewers vote by typing in chat, on every connected platform.')
            : t("Twitch's own poll, shown in Twitch chat. Needs Affiliate or Partner.")
        }
      >
        <SegmentedControl
          value={side}
          onChange={setSide}
          options={[
            { value: 'chat', label: t('Chat poll') },
            { value: 'twitch', label: t('Twitch poll') },
          ]}
        />
      </Field>
      {polls[SLOT[side]] ? (
        <Running side={side} polls={polls} />
      ) : (
        <PollForm
          key={side}
          kind={side}
          usualSeconds={side === 'chat' ? section.defaultDurationSec || 60 : 60}
          whyNot={side === 'twitch' ? needsTwitch : ''}
          draft={drafts[side]}
          onDraft={draft => setDrafts({ ...drafts, [side]: draft })}
          start={start[side]}
          saved={section.saved}
          onSaved={saved => change({ saved })}
        />
      )}
      <Running side={other} polls={polls} label={other === 'chat' ? t(SLOTS.chatPoll) : t('Twitch poll')} />
    </SectionCard>
  );
}

function Voting() {
  const { section, change } = useSection('polls');
  // A stored mode that isn't in the list is shown as the first one, 'both'. Nothing is written
  // until the streamer picks a mode.
  const mode = VOTE_MODES.find(({ value }) => value === section.voteMode) ?? VOTE_MODES[0];
  return (
    <CollapsibleCard
      id="pollsVoting"
      title={t('Chat poll voting')}
      summary={typeof mode.label === 'string' ? t(mode.label) : mode.label}
    >
      <Field label={t('How viewers vote')} hintInline={t(mode.example)}>
        <SegmentedControl
          value={mode.value}
          onChange={voteMode => change({ voteMode })}
          options={VOTE_MODES.map(({ value, label }) => ({
            value,
            label: typeof label === 'string' ? t(label) : label,
          }))}
        />
      </Field>
      <SwitchRow
        label={t('Let viewers change their vote')}
        hint={t('Voting again moves their vote instead of being ignored.')}
        checked={section.allowVoteChange}
        onChange={allowVoteChange => change({ allowVoteChange })}
      />
      <div className="sd-field">
        <Slider
          label={t('Default length')}
          min={15}
          max={600}
          step={15}
          suffix={t('s')}
          value={section.defaultDurationSec}
          onChange={defaultDurationSec => change({ defaultDurationSec })}
        />
        <span className="sd-hint">
          {t('Where Runs for starts, and how long a chat poll started by an action lasts.')}
        </span>
      </div>
    </CollapsibleCard>
  );
}

/** Asks viewers, in chat or with Twitch's own polls and predictions. */
export default function PollsPage() {
  // Undefined until the first answer. Each update is the full state, so the newest one is taken
  // and the old one dropped.
  const { value: polls } = usePanel<PollState>(() => apiRequest('GET /api/polls'), {
    pollUpdate: (_, newest) => newest,
  });
  return (
    <>
      <PollSection polls={polls ?? NONE} />
      <PredictionCard prediction={polls?.twitchPrediction ?? null} />
      <Voting />
      <PollLookEditor />
      <CollapsibleCard id="pollsAutomate" title={t('Automate')}>
        <p className="sd-hint">
          {t(
            'Actions can start polls ("Poll: Start chat poll", "Twitch: Start native poll / prediction", with options split by a bar: "Yes | No") and react to results with the "Poll ended" and "Prediction resolved" triggers.',
          )}
        </p>
        <p className="sd-hint">
          {t('Words in curly braces are filled in for you: {tokens}.', { tokens: TOKENS })}
        </p>
      </CollapsibleCard>
      <SourceCard
        address="/?view=poll"
        hint={t('Shows whichever poll or prediction is running, and hides when none is.')}
      />
    </>
  );
}
