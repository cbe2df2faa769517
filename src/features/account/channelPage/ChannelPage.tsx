/*
 * Shows the tab where the streamer turns the public channel page on and edits it.
 * ChannelPageEditor loads the page through one useChannelPage call and hands the same value, form
 * and save to both cards, so what is typed in EditCard shows at once in the preview and in the
 * reason that blocks the switch. Until there is a page to edit, LoadErrorPanel takes the place of
 * the cards.
 */
import './channelPage.css';
import { SquareArrowOutUpRight } from 'lucide-react';
import { verbatim } from '#shared/msg.ts';
import { Notice, SectionCard, Switch } from '../../../components/controls/index.ts';
import { CopyField, ExternalLink } from '../../../components/widgets/index.ts';
import { t } from '../../../i18n/index.ts';
import { openTab } from '../../../services/pageEvents.ts';
import { isInsideApp } from '../../../services/siteApi.ts';
import { AccountTab } from '../AccountTab.tsx';
import { ABOUT } from '../about.ts';
import { LoadErrorPanel } from '../LoadErrorPanel.tsx';
import { ResendVerificationButton } from '../ResendVerificationButton.tsx';
import { ChannelPagePreview } from './ChannelPagePreview.tsx';
import { EditCard } from './EditCard.tsx';
import { type PageForm, whyOff } from './rules.ts';
import { type ChannelPageEdit, useChannelPage } from './useChannelPage.ts';

/**
 * The switch shows `page.enabled` as last loaded or saved, not a local guess, so it moves only
 * once the answer to a save is in. Turning it sends the whole form with `enabled` laid over it,
 * and so saves the unsaved edits along with it.
 */
function PageCard({ value, form, save, isSaving }: ChannelPageEdit) {
  const { emailVerified, url, page, platforms } = value;
  // A page that is on gets no reason, so missing links or an unconfirmed email don't block turning
  // it off. For one that is off, the unsaved form is judged, since that is what the switch would
  // send: with a confirmed email, an address and only blank links, the reason is the missing
  // channel.
  const why = page.enabled ? '' : whyOff(form, emailVerified);
  return (
    <SectionCard
      title={t('Your channel page')}
      action={
        <span className="sd-line">
          <span className="sd-hint">{page.enabled ? t('On') : t('Off')}</span>
          <Switch
            ariaLabel={t('Page is on')}
            checked={page.enabled}
            disabled={isSaving || why !== ''}
            title={why}
            onChange={enabled => save({ enabled })}
          />
        </span>
      }
    >
      <div className="page-head">
        <ChannelPagePreview form={form} platforms={platforms} />
        <div className="sd-stack">
          <p className="sd-hint">
            {t("Off until you turn it on. Search engines see it only while it's on.")}
          </p>
          {why && !emailVerified && (
            <Notice tone="warning">
              {t('Confirm your email first (we sent you a link), then you can turn your page on.')}{' '}
              <ResendVerificationButton />
            </Notice>
          )}
          {why && emailVerified && <Notice>{t('{why}, then you can turn your page on.', { why })}</Notice>}
          {page.enabled && url && (
            <CopyField
              label={t('Your page')}
              value={url}
              action={
                <ExternalLink href={url}>
                  {t('Open')}
                  <SquareArrowOutUpRight size={12} aria-hidden="true" />
                </ExternalLink>
              }
            />
          )}
          <p className="sd-hint">
            {t('Share it on X, Discord, your YouTube description or your Instagram bio.')}
          </p>
        </div>
      </div>
    </SectionCard>
  );
}

/**
 * Only leads to the tab with the bot's commands; nothing is turned on or saved from here.
 */
const CommandsPageCard = () => (
  <SectionCard
    title={t('Commands page')}
    hintInline={t(
      'A page where viewers see your chat commands. You turn it on in the Bot settings, where the commands are.',
    )}
  >
    <button type="button" className="ui-btn-secondary" onClick={() => openTab('sendaroBotCommands')}>
      {t('Open Bot commands')}
    </button>
  </SectionCard>
);

/**
 * Calls the hook once for both cards. A call in each card would give each its own edits, and the
 * preview would no longer follow the typing.
 */
function ChannelPageEditor() {
  const { value, form, error, isAsking, ask, ...rest } = useChannelPage();
  // `form` is null just when `value` is, but both are checked so that TypeScript narrows both. The
  // first load ends up here too, which is why `isAsking` is passed along with the error.
  if (!value || !form) {
    return <LoadErrorPanel error={error} isAsking={isAsking} onRetry={ask} what={t('Your channel page')} />;
  }
  // Put together again from the narrowed variables, because ChannelPageEdit allows no null in
  // `value` or `form`.
  const editing = { value, form, ...rest };
  return (
    <div className="panel-columns">
      <div>
        <PageCard {...editing} />
      </div>
      <div>
        <EditCard {...editing} />
        {isInsideApp() && <CommandsPageCard />}
      </div>
    </div>
  );
}

const SAMPLE: PageForm = {
  name: 'robin',
  title: verbatim('Robin'),
  bio: '',
  links: [
    { platform: 'twitch', url: 'https://twitch.tv/robin' },
    { platform: 'youtube', url: 'https://youtube.com/@robin' },
    { platform: 'kick', url: 'https://kick.com/robin' },
  ],
  mode: 'live',
  enabled: true,
};

/** One public page with all channels of the streamer. */
export default function ChannelPage() {
  return (
    <AccountTab about={t(ABOUT.channelPage)} sample={<ChannelPagePreview form={SAMPLE} platforms={[]} />}>
      <ChannelPageEditor />
    </AccountTab>
  );
}
