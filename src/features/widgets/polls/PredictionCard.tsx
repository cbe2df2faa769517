/*
 * Shows the running Twitch prediction with the buttons to decide it, or a form for a new one when
 * there is none. Both send requests only; the card changes when the parent passes in a new
 * prediction. While entries are open they can be locked, and until it has ended it can be resolved
 * for one outcome or canceled.
 */
import { useState } from 'react';
import type { TwitchPrediction } from '#shared/contract/polls.ts';
import { ConfirmButton, SectionCard } from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';
import { useLive } from '../../../live/index.tsx';
import { apiPostWithToast, apiRequest } from '../../../services/api.ts';
import { EMPTY_POLL } from './draft.ts';
import { PollCard } from './PollCard.tsx';
import { PollForm } from './PollForm.tsx';

/**
 * Two minutes, the length the form offers until another is typed.
 */
const ENTRY_SECONDS = 120;

/**
 * Returns the reason a form can't start, or '' when Twitch is connected, which is just what whyNot
 * expects. It calls useLive, so the rules for hooks hold: call it on every render and not behind a
 * condition.
 */
export const useNeedsTwitch = () =>
  useLive('twitchAuth', ({ connected }) => connected) ? '' : t('Connect Twitch first (Platforms, top bar).');

/** Locks the entries, pays the winners or gives everybody their points back. */
function Decide({ prediction: { id: predictionId, status, options } }: { prediction: TwitchPrediction }) {
  // The one path for all three decisions. Only RESOLVED comes with a winningOutcomeId, the id of
  // the option whose button was confirmed; no is the text for a failed request.
  const end = (body: { status: 'LOCKED' | 'RESOLVED' | 'CANCELED'; winningOutcomeId?: string }, no: string) =>
    apiPostWithToast('POST /api/predictions/end', { body: { predictionId, ...body }, failMessage: no });
  return (
    <>
      {status === 'active' && (
        <button
          type="button"
          className="ui-btn-secondary ui-btn-sm"
          onClick={() => end({ status: 'LOCKED' }, t("Couldn't lock entries"))}
        >
          {t('Lock entries')}
        </button>
      )}
      {options.map(({ id, label }) => (
        <ConfirmButton
          key={id}
          className="ui-btn-secondary ui-btn-sm"
          title={t('Resolve: "{label}" wins', { label })}
          confirmTitle={t('Click again: "{label}" wins and gets the points', { label })}
          confirmContent={t('Pay out "{label}"?', { label })}
          onConfirm={() =>
            end({ status: 'RESOLVED', winningOutcomeId: id }, t("Couldn't resolve the prediction"))
          }
        >
          {label}
        </ConfirmButton>
      ))}
      <ConfirmButton
        className="ui-btn-danger ui-btn-sm"
        title={t('Cancel and refund all points')}
        ariaLabel={t('Cancel + refund')}
        confirmTitle={t('Click again to cancel and refund everyone')}
        confirmContent={t('Refund everyone?')}
        onConfirm={() => end({ status: 'CANCELED' }, t("Couldn't cancel the prediction"))}
      >
        {t('Cancel + refund')}
      </ConfirmButton>
    </>
  );
}

function NewPrediction() {
  // Lives only as long as this form: once the prediction is there, the component is unmounted, and
  // the next form starts empty. Neither saved nor onSaved is passed on, so the form offers no
  // saving.
  const [draft, setDraft] = useState(EMPTY_POLL);
  return (
    <PollForm
      kind="prediction"
      usualSeconds={ENTRY_SECONDS}
      draft={draft}
      onDraft={setDraft}
      whyNot={useNeedsTwitch()}
      start={({ question, options, seconds }) =>
        apiRequest('POST /api/predictions/start', { body: { question, options, windowSec: seconds } })
      }
    />
  );
}

/** Viewers stake channel points on what will happen. */
export const PredictionCard = ({ prediction }: { prediction: TwitchPrediction | null }) => (
  <SectionCard
    title={t('Twitch prediction')}
    hint={t('Channel-point prediction. Lock stops entries; resolve pays the winning side.')}
  >
    {prediction ? (
      <PollCard poll={prediction}>
        {prediction.status !== 'ended' && <Decide prediction={prediction} />}
      </PollCard>
    ) : (
      <NewPrediction />
    )}
  </SectionCard>
);
