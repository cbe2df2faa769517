/*
 * Lets the streamer pick the chats to read and the audience within them. It holds no state: each
 * change goes to the chat choice passed in, and saving is left to the wizard. Notes appear when no
 * chat is connected or when followers are chosen.
 */
import { msg } from '#shared/msg.ts';
import { COMMON_AUDIENCES, type CommonAudience } from '#shared/speechCatalog.ts';
import { Field, SegmentedControl } from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';
import { tell } from '../../../services/pageEvents.ts';
import { audienceLabel } from '../audience/audiences.ts';
import { ChatPills } from '../audience/ChatPills.tsx';
import { FollowersNote } from '../audience/FollowersNote.tsx';
import type { ChatChoice } from './chats.ts';

/**
 * The texts are only marked here and go through t when rendered. The Record type makes a missing
 * audience a compile error.
 */
const MEANINGS: Record<CommonAudience, string> = {
  everyone: msg('Every chatter is read. Anyone can make your stream say something.'),
  followers: msg('New viewers are read once they follow. Keeps drive-by trolls quiet.'),
  subscribers: msg("Only paid subscribers are read. Quiet if you don't have any yet."),
};

export function WhoStep({ chats }: { chats: ChatChoice }) {
  // An empty connected list alone is ambiguous, since it is also empty before the first answer.
  // isKnown holds the hint about connecting back until a request has succeeded or failed.
  const { shown, selected, connected, isKnown, toggle, audience, setAudience } = chats;
  return (
    <>
      <Field label={t('Read chat from')}>
        <ChatPills chats={shown} isOn={chat => selected.includes(chat)} onToggle={toggle} />
      </Field>
      {isKnown && connected.length === 0 && (
        <div className="wizard-row">
          <button type="button" className="ui-btn-secondary" onClick={() => tell('sendaro:open-connections')}>
            {t('Connect accounts')}
          </button>
          <span className="sd-hint">{t('Not connected yet. Chat is read once you connect.')}</span>
        </div>
      )}
      <Field label={t('Who in chat')} hintInline={t(MEANINGS[audience])}>
        <SegmentedControl
          value={audience}
          options={COMMON_AUDIENCES.map(value => ({ value, label: t(audienceLabel(value)) }))}
          onChange={setAudience}
        />
      </Field>
      {audience === 'followers' && <FollowersNote chats={selected} />}
    </>
  );
}
