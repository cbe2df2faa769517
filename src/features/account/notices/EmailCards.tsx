/*
 * The cards about e-mail among the notification choices: one picks how much is sent, one stands in
 * when there are no choices to show, and one lists what is sent regardless. They keep no choices
 * themselves; what is selected is worked out from the props, and clicks go back to the parent
 * through callbacks.
 */
import { Feather, Inbox, Mail, MailWarning, Scale, ShieldCheck } from 'lucide-react';
import { ChoiceCards, SectionCard, StatusPill } from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';
import { useMask } from '../../streamerMode/index.ts';
import { type AccountPrefs, EMAIL_PRESETS, type Preset, presetOf } from './choices.ts';

/**
 * Looked up by preset id with no fallback, so each entry of EMAIL_PRESETS needs its icon here.
 */
const ICONS = { all: Inbox, recommended: Scale, must: Feather };

interface EmailPresetsCardProps {
  prefs: AccountPrefs;
  /**
   * Gets the whole preset, not just its id; applying it to the choices is up to the parent.
   */
  onPick: (preset: Preset) => void;
  email: string;
}

/**
 * The address goes through the mask of streamer mode before it is put into the text, so the plain
 * one isn't drawn here.
 */
export function EmailPresetsCard({ prefs, onPick, email }: EmailPresetsCardProps) {
  const mask = useMask('email');
  // Without a matching preset no card is selected, and the line about the streamer's own mix
  // appears with a way back to the recommended one.
  const chosen = presetOf(prefs);
  // The `!` holds because the ids come from EMAIL_PRESETS itself or are the literal 'recommended',
  // which therefore has to stay in that list.
  const pick = (id: Preset['id']) => onPick(EMAIL_PRESETS.find(preset => preset.id === id)!);
  return (
    <SectionCard title={t('How much should we email you?')}>
      <p className="sd-hint notify-to">
        <Mail size={14} aria-hidden="true" />
        {t('Emails go to {email}', { email: mask(email) })}
      </p>
      <ChoiceCards
        label={t('How much should we email you?')}
        value={chosen?.id ?? null}
        choices={EMAIL_PRESETS.map(({ id, name, desc }) => ({
          value: id,
          icon: ICONS[id],
          title: t(name),
          note: t(desc),
          badge: id === 'recommended' ? { text: t('Recommended'), tone: 'accent' } : undefined,
        }))}
        onChange={pick}
      />
      {!chosen && (
        <p className="sd-hint">
          {t('Your own mix')} ·{' '}
          <button type="button" className="sd-link" onClick={() => pick('recommended')}>
            {t('Back to recommended')}
          </button>
        </p>
      )}
    </SectionCard>
  );
}

/**
 * `isSignedIn` decides the icon, the words and the button together: signed in, the choices failed
 * to load and the button calls `onRetry`; signed out, it calls `onSignIn`.
 */
interface NoEmailCardProps {
  isSignedIn: boolean;
  onSignIn: () => void;
  onRetry: () => void;
}

/** In place of the choices about e-mail. */
export const NoEmailCard = ({ isSignedIn, onSignIn, onRetry }: NoEmailCardProps) => (
  <section className="ui-card notify-none">
    {isSignedIn ? <MailWarning size={22} aria-hidden="true" /> : <Mail size={22} aria-hidden="true" />}
    <b>{isSignedIn ? t("Your email choices can't load right now") : t('Sign in to choose emails')}</b>
    <p className="sd-hint">
      {isSignedIn
        ? t("Sendaro isn't answering. The pop-ups and the app's notices still work.")
        : t(
            "Emails come from your Sendaro account, like when a platform drops while you're away from your PC.",
          )}
    </p>
    <button
      type="button"
      className={isSignedIn ? 'ui-btn-secondary' : 'ui-btn'}
      onClick={isSignedIn ? onRetry : onSignIn}
    >
      {isSignedIn ? t('Try again') : t('Sign in')}
    </button>
  </section>
);

/**
 * Takes no props, since nothing here depends on the choices: the pill is a plain label where other
 * rows have a toggle.
 */
export const AlwaysSentList = () => (
  <SectionCard
    title={
      <span className="notify-title">
        <ShieldCheck size={16} aria-hidden="true" />
        {t('Always sent')}
      </span>
    }
    hintInline={t("These keep your account safe. They can't be turned off, and they're rare.")}
  >
    <ul className="sd-rows">
      <li>
        <div>
          <b>{t('Sign-in and security')}</b>
          <span className="sd-hint">
            {t('Confirming your email address, password resets and sign-in help.')}
          </span>
        </div>
        <StatusPill dot={false}>{t('Email, always')}</StatusPill>
      </li>
    </ul>
  </SectionCard>
);
