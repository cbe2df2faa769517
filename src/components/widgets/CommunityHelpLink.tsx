import { ExternalLink as OutsideSign } from 'lucide-react';
import { t } from '../../i18n/index.ts';
import { communityUrl } from '../../services/siteApi.ts';
import { ExternalLink } from './links.tsx';

interface CommunityHelpLinkProps {
  lead?: string;
  text?: string;
}

/** One line at the end of what may not have helped: other streamers might. */
export const CommunityHelpLink = ({
  lead = t('Still stuck?'),
  text = t('Ask in our Discord'),
}: CommunityHelpLinkProps) => (
  <p className="sd-hint sd-community">
    {lead}{' '}
    <ExternalLink href={communityUrl()}>
      {text}
      <OutsideSign size={11} aria-hidden="true" />
    </ExternalLink>
  </p>
);
