/*
 * Shows the setup of a Google project as a foldable panel of numbered steps, with at most one step
 * open. The instructions come from GOOGLE_STEPS, and one more step after them holds GoogleKeyForm.
 * A single number, open, tells which step is unfolded and, until a project is saved, which steps
 * get a tick. That progress is component state: it follows the buttons pressed here, not anything
 * read from Google, and is gone after an unmount.
 */
import { Check, ChevronDown } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import type { YoutubeSignIn } from '#shared/contract/signIns.ts';
import { StatusPill } from '../../../components/controls/index.ts';
import { Collapse } from '../../../components/motion/index.ts';
import { t } from '../../../i18n/index.ts';
import { GoogleKeyForm } from './GoogleKeyForm.tsx';
import { GOOGLE_STEPS } from './GoogleSteps.tsx';

interface StepProps {
  number: number;
  title: string;
  isDone: boolean;
  isOpen: boolean;
  onToggle: () => void;
  children: ReactNode;
}

/**
 * Holds no state of its own: the parent decides through isOpen, which is how opening one step
 * closes another. isDone || undefined drops the data-done attribute when false, since React would
 * otherwise write data-done="false", which a selector for the bare attribute also matches.
 */
const Step = ({ number, title, isDone, isOpen, onToggle, children }: StepProps) => (
  <li>
    <button type="button" className="platforms-step" aria-expanded={isOpen} onClick={onToggle}>
      <span className="setup-number" data-done={isDone || undefined}>
        {isDone ? <Check size={13} role="img" aria-label={t('Done')} /> : number}
      </span>
      {title}
      <ChevronDown className="sd-chevron" size={15} aria-hidden="true" />
    </button>
    <Collapse show={isOpen}>
      <div className="platforms-step-body">{children}</div>
    </Collapse>
  </li>
);

/**
 * ownRequired is tested first, so its text wins even when a client id exists. Without that, having
 * a client id makes the project optional, and having none makes it necessary.
 */
function reason({ ownRequired, hasClientId }: YoutubeSignIn) {
  if (ownRequired) {
    return t(
      "Why: Sendaro's shared YouTube limit kept running out and stopping chat. We've asked Google to raise it. Until then, your own project gets a limit of its own.",
    );
  }
  return hasClientId
    ? t(
        "Optional. You don't need this to connect YouTube. It's only for streamers who hit YouTube's daily limit: your own Google project gets a limit of its own. About 5 minutes, once.",
      )
    : t('It takes a free Google project of your own: a one-time setup of about 5 minutes.');
}

interface GoogleProjectProps {
  youtubeAuth: YoutubeSignIn;
  signIn: () => Promise<void>;
}

/** Walks the streamer through a Google project of their own, which brings a daily limit of its own. */
export function GoogleProject({ youtubeAuth, signIn }: GoogleProjectProps) {
  // clientIdOverride means that an id of the streamer's own is saved. hasClientId alone doesn't
  // say so, which is why both are needed below.
  const { hasClientId, clientIdOverride: isSaved, hasClientSecret, ownRequired } = youtubeAuth;
  // Just the starting value: a client id that arrives later doesn't fold the panel by itself.
  const [isUnfolded, setUnfolded] = useState(!hasClientId);
  // Steps count from 1, so 0 matches none and a saved project starts with all of them closed.
  const [open, setOpen] = useState(isSaved ? 0 : 1);
  // The key form comes after the listed steps: with four entries it is step 5.
  const last = GOOGLE_STEPS.length + 1;
  // Returns the click handler for one step. With step 2 open, toggle(2) sets 0 and closes it,
  // while toggle(3) sets 3 and so swaps the two.
  const toggle = (step: number) => () => setOpen(open === step ? 0 : step);
  // The explanation goes away once a project is saved, unless ownRequired is set; then it stays.
  return (
    <div className="sd-well sd-stack">
      <button
        type="button"
        className="platforms-fold"
        aria-expanded={isUnfolded}
        onClick={() => setUnfolded(!isUnfolded)}
      >
        <span>
          {hasClientId ? t('Advanced: use your own Google project') : t('Set up your Google project')}
        </span>
        {isSaved && <StatusPill tone="success">{t('Your project is saved')}</StatusPill>}
        <ChevronDown className="sd-chevron" size={16} aria-hidden="true" />
      </button>
      <Collapse show={isUnfolded} gap={8}>
        {(ownRequired || !isSaved) && <p className="sd-hint">{reason(youtubeAuth)}</p>}
        <ol className="platforms-steps">
          {GOOGLE_STEPS.map(({ title, body, done }, index) => {
            const number = index + 1;
            // With nothing saved and step 3 open, steps 1 and 2 show a tick. The button in each
            // body opens number + 1, so the one in the fourth step leads to the key form. The key
            // is the untranslated title, which stays the same when the language changes.
            return (
              <Step
                key={title}
                number={number}
                title={t(title)}
                isDone={isSaved || open > number}
                isOpen={open === number}
                onToggle={toggle(number)}
              >
                {body()}
                <button
                  type="button"
                  className="ui-btn-secondary ui-btn-sm"
                  onClick={() => setOpen(number + 1)}
                >
                  {t(done)}
                </button>
              </Step>
            );
          })}
          <Step
            number={last}
            title={t('Paste the Client ID and secret, then sign in')}
            isDone={isSaved && hasClientSecret}
            isOpen={open === last}
            onToggle={toggle(last)}
          >
            <GoogleKeyForm youtubeAuth={youtubeAuth} signIn={signIn} />
          </Step>
        </ol>
      </Collapse>
    </div>
  );
}
