/*
 * Lets the streamer write a chat line and sends it to the server as if a viewer had typed it. The
 * draft belongs to the parent, while the sending state lives here. Submitting turns the draft into
 * a full ChatLine, posts it and, if that worked, empties the text but keeps platform and name for
 * the next line. Send stays shut during the request and for a short while after it.
 */
import { type Dispatch, type SetStateAction, useEffect, useRef, useState } from 'react';
import type { PlatformId } from '#shared/platforms/ids.ts';
import { platformOptions } from '#shared/platforms/list.ts';
import type { ChatLine } from '#shared/records.ts';
import { t } from '../../i18n/index.ts';
import { apiPostWithToast } from '../../services/api.ts';
import { Form, PlatformIcon, SelectMenu } from '../controls/index.ts';

interface Draft {
  platform: PlatformId;
  user: string;
  text: string;
}
/**
 * Where the parent's state begins. The text is blank, so Send is shut until something is typed.
 */
export const FIRST_DRAFT: Draft = { platform: 'twitch', user: 'PreviewUser', text: '' };

/**
 * Milliseconds that Send stays shut after the answer, so a quick answer doesn't make the button
 * flicker and a double press doesn't send twice.
 */
const SETTLE_MS = 300;

/**
 * Fills in all that a real line would have, with no role or badge. The name ' My  Name ' is shown
 * as 'My  Name' and gets the userName 'my_name'; a blank one becomes PreviewUser and previewuser.
 */
function lineOf({ platform, user, text }: Draft): ChatLine {
  const name = user.trim();
  // Read once, so that the id and the time of the line agree.
  const timestamp = Date.now();
  return {
    platform,
    user: name || 'PreviewUser',
    userName: name.toLowerCase().replace(/\s+/g, '_') || 'previewuser',
    role: null,
    isSubscriber: false,
    isModerator: false,
    isFollower: false,
    isVip: false,
    text,
    timestamp,
    messageId: `custom_${timestamp}`,
  };
}

export interface CustomMessageProps {
  /** Outlives the menu, which is closed to see the result. */
  draft: Draft;
  /**
   * Has to take a function as well as a value: send needs the newest draft after its wait, not the
   * one it began with.
   */
  setDraft: Dispatch<SetStateAction<Draft>>;
}

/** A chat line of the streamer's own making. */
export function CustomMessage({ draft, setDraft }: CustomMessageProps) {
  const [sending, setSending] = useState(false);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  // Reads the ref at the time of unmounting, so it stops whichever timer was set last.
  useEffect(() => () => clearTimeout(timer.current), []);
  const idle = !sending && draft.text.trim() !== '';

  async function send() {
    // The form can be submitted by key too, so the check is made here and not left to the disabled
    // button.
    if (!idle) return;
    setSending(true);
    // The line is built from the draft as it was on submitting. On failure the text stays, ready
    // to be sent again.
    const sent = await apiPostWithToast('POST /api/chat/inject', {
      body: { message: lineOf(draft) },
      failMessage: t('Could not send the test message'),
    });
    // The next line may have been begun meanwhile.
    if (sent) setDraft(now => (now.text === draft.text ? { ...now, text: '' } : now));
    // Set after success and failure alike, or the button would stay shut after a failed request.
    timer.current = setTimeout(() => setSending(false), SETTLE_MS);
  }

  return (
    <Form className="test-custom" onSubmit={send}>
      <h3 className="test-heading">{t('Custom chat preview')}</h3>
      <div className="test-custom-fields">
        <SelectMenu
          size="md"
          value={draft.platform}
          ariaLabel={t('Platform')}
          options={platformOptions({ kind: 'streaming', feature: 'events', order: 'chat' }).map(option => ({
            ...option,
            icon: <PlatformIcon platform={option.value} size={14} isNamed />,
          }))}
          onChange={platform => setDraft({ ...draft, platform })}
        />
        <input
          className="ui-input"
          aria-label={t('Username')}
          placeholder={t('Username')}
          maxLength={60}
          value={draft.user}
          onChange={event => setDraft({ ...draft, user: event.target.value })}
        />
        <input
          className="ui-input"
          aria-label={t('Message')}
          placeholder={t('Type custom message text')}
          maxLength={500}
          value={draft.text}
          onChange={event => setDraft({ ...draft, text: event.target.value })}
          onKeyDown={event => {
            // Enter alone sends; a form would take Shift+Enter as well.
            if (event.key === 'Enter' && event.shiftKey) event.preventDefault();
          }}
        />
        <button
          type="submit"
          className="ui-btn"
          disabled={!idle}
          title={t('Send this message to the overlay as if it came from chat')}
        >
          {sending ? '...' : t('Send')}
        </button>
      </div>
      <p className="sd-hint">{t('Shows on the overlay exactly the way a real message does.')}</p>
    </Form>
  );
}
