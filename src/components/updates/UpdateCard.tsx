/*
 * Draws the app's own update in two forms: a full card, and for a narrow rail a button that opens
 * the same card beside it. Both take their state from useUpdateCard, whose step decides whether
 * there is anything to draw and, through the functions of cardWords, which title, text and button
 * label appear. The card's one button calls act, which the hook chooses by step.
 */
import './updates.css';
import { CircleArrowUp } from 'lucide-react';
import { platformLabel } from '#shared/platforms/list.ts';
import { t } from '../../i18n/index.ts';
import { PopButton } from '../layers/index.ts';
import { BusyIcon } from '../motion/index.ts';
import { FitText } from '../nav/FitText.tsx';
import { bodyOf, buttonOf, titleOf } from './cardWords.ts';
import { NotesLink } from './NotesLink.tsx';
import { type HeldRule, heldUpdateRules, ruleReason } from './updateState.ts';
import { type UpdateCardState, useUpdateCard } from './useUpdateCard.ts';

function Held({ rule }: { rule: HeldRule }) {
  // A pause of 'app' names no platform, so it reads as every platform; 'tiktok' goes through
  // platformLabel.
  const name = rule.pause === 'app' ? t('Every platform') : platformLabel(rule.pause);
  return (
    <li>
      {rule.now
        ? t('{name} is paused until you update.', { name })
        : t('{name} pauses after your stream, until you update.', { name })}{' '}
      <span className="sd-hint">{ruleReason(rule)}</span>
    </li>
  );
}

/** Nothing while there is nothing to tell. */
function Card({ state }: { state: UpdateCardState }) {
  const { updates, step, busy, installError, act } = state;
  if (!updates || !step) return null;
  const { app, rules } = updates;
  const held = heldUpdateRules(rules);
  // A missing or NaN percent counts as 0, and the rest is kept within 0 to 100: 41.6 gives 42, 130
  // gives 100. The bar is drawn at least 3% wide, so 0 still shows a sliver while the label says
  // 0%.
  const percent = Math.round(Math.min(100, Math.max(0, app.percent || 0)));
  // Becomes undefined below when false, so React leaves the attribute out instead of writing
  // data-failed="false".
  const failed = step === 'failed' || step === 'installFailed';
  return (
    <div className="update-card" role="status" data-failed={failed || undefined}>
      <b>
        <CircleArrowUp size={16} aria-hidden="true" />
        {titleOf(step, held.length > 0)}
      </b>
      {held.length > 0 && (
        <ul>
          {held.map(rule => (
            <Held key={rule.pause + rule.now} rule={rule} />
          ))}
        </ul>
      )}
      <p>{bodyOf(step, updates, installError)}</p>
      {step === 'downloading' ? (
        <div className="update-progress">
          <div
            role="progressbar"
            aria-label={t('Update progress')}
            aria-valuemin={0}
            aria-valuemax={100}
            aria-valuenow={percent}
          >
            <span style={{ width: `${Math.max(3, percent)}%` }} />
          </div>
          {t('{pct}%', { pct: percent })}
        </div>
      ) : (
        <button
          type="button"
          className="ui-btn ui-btn-sm"
          disabled={busy || step === 'installing'}
          onClick={act}
        >
          <BusyIcon icon={CircleArrowUp} busy={busy || step === 'installing'} size={14} />
          {buttonOf(step, app, busy)}
        </button>
      )}
      <NotesLink href={app.notes} />
    </div>
  );
}

/** The app's own update, at the foot of the page list. */
export const UpdateCard = () => <Card state={useUpdateCard()} />;

/** The same for a rail without room: a button that opens the card beside it. */
export function UpdateRailButton() {
  // Called once and handed to the card in the popover, so button and card share one busy flag and
  // one restart timer; a second call would keep its own.
  const state = useUpdateCard();
  const { updates, step } = state;
  if (!updates || !step) return null;
  const { version, percent, manual } = updates.app;
  const held = heldUpdateRules(updates.rules).length > 0;
  // The dot asks for a click: something is held back, a step failed, or the streamer has to
  // download the update by hand.
  const urgent = held || step === 'failed' || step === 'installFailed' || (manual && step === 'available');
  const downloading = step === 'downloading';
  const title = downloading
    ? t('Downloading Sendaro {version}', { version })
    : t('Sendaro {version}', { version });
  return (
    <PopButton
      className="nav-section update-rail"
      title={held && !downloading ? t('Update needed') : title}
      label={t('Update')}
      face={
        <>
          <CircleArrowUp size={18} aria-hidden="true" />
          <FitText text={downloading ? t('{pct}%', { pct: Math.round(percent) }) : t('Update')} />
          {urgent && <span className="nav-dot" />}
        </>
      }
      side="right"
      align="end"
      gap={14}
      panelClass="update-pop"
    >
      {() => <Card state={state} />}
    </PopButton>
  );
}
