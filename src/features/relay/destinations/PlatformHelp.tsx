import type { PublicPreset } from '#shared/relay/presets.ts';
import { ExternalLink } from '../../../components/widgets/index.ts';
import { t } from '../../../i18n/index.ts';

/** What is to be done on the platform's own site, with the way there. */
export const PlatformHelp = ({ help }: { help: NonNullable<PublicPreset['keyHelp']> }) => (
  <p className="sd-hint">
    {t(help.text)}{' '}
    {help.url && <ExternalLink href={help.url}>{t('Open {site}', { site: help.site ?? '' })}</ExternalLink>}
  </p>
);
