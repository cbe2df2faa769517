/*
 * Draws a card that invites to the Discord community, with wording chosen by the caller.
 */
import { MessagesSquare, X } from 'lucide-react';
import { IconButton } from '../../components/controls/index.ts';
import { t } from '../../i18n/index.ts';
import { communityUrl } from '../../services/siteApi.ts';

interface CommunityCardProps {
  title: string;
  body: string;
  /**
   * Called by the close button and by the link alike: whoever follows the invitation has no more
   * need of it. The link still opens, in a new tab. The card doesn't hide itself, so the caller
   * must stop rendering it.
   */
  onClose: () => void;
}

export const CommunityCard = ({ title, body, onClose }: CommunityCardProps) => (
  <section className="ui-card home-notice" aria-label={t('Discord community')}>
    <span className="home-notice-sign">
      <MessagesSquare size={18} aria-hidden="true" />
    </span>
    <div>
      <h2 className="ui-section-title">{title}</h2>
      <p className="sd-hint">{body}</p>
    </div>
    <a className="ui-btn-secondary" href={communityUrl()} target="_blank" rel="noopener" onClick={onClose}>
      {t('Join the Discord')}
    </a>
    <IconButton small icon={X} title={t('Close')} onClick={onClose} />
  </section>
);
