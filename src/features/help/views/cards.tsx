/*
 * Holds the pieces that the help views share: a loading line, links to the guides and the Discord
 * community, and the card for a failed load. None of them keeps state or asks for data; what they
 * show comes from props, and a retry is left to the caller. The links come as large cards for the
 * list and the error card, and as small chips inside conversations.
 */
import './cards.css';
import { BookOpen, type LucideIcon, MessagesSquare } from 'lucide-react';
import { LogoMark, SwapLabel } from '../../../components/motion/index.ts';
import { ExternalLink, SiteLink } from '../../../components/widgets/index.ts';
import { t } from '../../../i18n/index.ts';
import { communityUrl, SiteApiError } from '../../../services/siteApi.ts';

// What several views of the help sheet are made of.

const GUIDES = '/tutorials';

/** Nobody answered, or the service has a problem of its own: it will pass. */
export const isUnreachable = (error: Error) =>
  !(error instanceof SiteApiError) || error.status === 0 || error.status >= 500;

/**
 * The status role lets screen readers announce it without interrupting.
 */
export const LoadingLine = () => (
  <p className="sd-hint help-loading" role="status">
    <LogoMark size={14} />
    {t('Loading…')}
  </p>
);

/**
 * The prop is renamed to a capitalized name because JSX takes a lowercase tag for an HTML element.
 */
const CardText = ({ icon: Sign, title, note }: { icon: LucideIcon; title: string; note: string }) => (
  <>
    <Sign size={18} aria-hidden="true" />
    <span>
      <b>{title}</b>
      <span className="sd-hint">{note}</span>
    </span>
  </>
);

/** Where others have written answers already. */
export const OtherHelp = () => (
  <>
    <SiteLink className="help-card" to={GUIDES} target="_blank">
      <CardText
        icon={BookOpen}
        title={t('How-to guides')}
        note={t('Step-by-step answers to common questions')}
      />
    </SiteLink>
    <a className="help-card" href={communityUrl()} target="_blank" rel="noopener noreferrer">
      <CardText
        icon={MessagesSquare}
        title={t('Discord community')}
        note={t('Ask other streamers, share ideas and setups')}
      />
    </a>
  </>
);

export const DiscordChip = () => (
  <span className="help-chip">
    <ExternalLink href={communityUrl()}>{t('Ask in our Discord')}</ExternalLink>
  </span>
);

export const HelpChips = () => (
  <div className="help-chips">
    <span className="help-chip">
      <SiteLink to={GUIDES} target="_blank">
        {t('Browse the how-to guides')}
      </SiteLink>
    </span>
    <DiscordChip />
  </div>
);

interface LoadErrorCardProps {
  error: Error;
  /**
   * Disables the retry button and swaps its label while a request runs.
   */
  isAsking: boolean;
  onRetry: () => void;
  /**
   * Left out by the conversation list, which has nowhere further back to go; the button then isn't
   * drawn.
   */
  onBack?: () => void;
}

export function LoadErrorCard({ error, isAsking, onRetry, onBack }: LoadErrorCardProps) {
  // Splits failures into two kinds. A status of 0 or 503, or an error that isn't a SiteApiError,
  // gets the general text, with the raw message kept in the tooltip. A 404 shows its own message,
  // since waiting wouldn't help. The promise to keep trying rests on the caller's polling: nothing
  // here asks again by itself.
  const unreachable = isUnreachable(error);
  return (
    <>
      <div className="sd-well sd-stack" role="alert">
        <b>{unreachable ? t("We can't reach Sendaro right now") : t("This didn't load")}</b>
        <p className="sd-hint" title={unreachable ? error.message : undefined}>
          {unreachable ? t("Check your internet. We'll keep trying.") : error.message}
        </p>
        <div className="sd-line">
          <button type="button" className="ui-btn-secondary ui-btn-sm" disabled={isAsking} onClick={onRetry}>
            <SwapLabel active={isAsking ? 1 : 0} labels={[t('Try again'), t('Trying…')]} />
          </button>
          {onBack && (
            <button type="button" className="ui-btn-ghost ui-btn-sm" onClick={onBack}>
              {t('Your conversations')}
            </button>
          )}
        </div>
      </div>
      <OtherHelp />
    </>
  );
}
