/*
 * Switches a public chat link on and off, shows it, and lets the streamer rename or renew it. The
 * setting `chatShare` says what is wanted, while the polled info answer says which link there is
 * and whether it is connected. Switching and naming save the setting first and then ask again;
 * renewing goes through its own request and asks afterwards. The name field holds just a draft
 * until it is submitted.
 */
import { type FormEvent, useState } from 'react';
import {
  CollapsibleCard,
  ConnectionStatePill,
  CopyButton,
  Field,
  Notice,
  onOff,
  SwitchRow,
} from '../../components/controls/index.ts';
import { askConfirm } from '../../components/layers/index.ts';
import { t } from '../../i18n/index.ts';
import { useAppWindow, useSetting } from '../../live/index.tsx';
import { apiPostWithToast, apiRead } from '../../services/api.ts';
import { useAnswer } from '../../services/useAnswer.ts';
import { usePoll } from '../../services/usePoll.ts';
import { cleanName, isName, problemOf } from './guestChat.ts';

const LOOK_MS = 5000;
/**
 * The longest current name that is quoted in the placeholder. At 20 letters it is still shown;
 * from 21 on the general example takes its place.
 */
const SHORT = 20;

/** A link by which somebody else reads the chat. */
export function GuestChatCard() {
  const { updateSetting, saved } = useAppWindow();
  const { enabled } = useSetting('chatShare');
  const { value, ask } = useAnswer(() => apiRead('GET /api/chatshare/info'));
  // Looks every five seconds while sharing is on, and passes null instead of an interval while it
  // is off.
  usePoll(ask, enabled ? LOOK_MS : null);
  const [name, setName] = useState('');
  const [isRenewing, setRenewing] = useState(false);

  const url = value?.url ?? '';
  // The part after the last slash, so "a/b/cat" gives "cat". Without a link it is '', and the
  // placeholder then shows the general example.
  const current = url.split('/').at(-1) ?? '';
  const problem = value && problemOf(value);
  // The setting comes first: once sharing is off this is idle, whatever the last answer said.
  // While it is on and no answer has come, it counts as connecting.
  const state = !enabled ? 'idle' : value?.connected ? 'connected' : 'connecting';
  const label = { idle: t('Off'), connected: t('Sharing'), connecting: t('Connecting…') }[state];

  /** The old link is dead as soon as this is saved. */
  async function change(fields: { enabled?: boolean; room?: string }) {
    // Only the given fields change: a new `room` leaves `enabled` as it was, and the other way
    // round.
    updateSetting('chatShare', old => ({ ...old, ...fields }));
    // Asks only after the save has gone through, since the link in the answer depends on the saved
    // setting. If it was not saved, the card keeps the answer it had until the next poll.
    if (await saved()) await ask();
  }
  async function renew() {
    const isSure = await askConfirm({
      title: t('Generate a new link?'),
      body: t('Anyone using the current link will lose access.'),
      confirmLabel: t('Generate new link'),
    });
    // Nothing has been sent by this point, so the current link goes on working.
    if (!isSure) return;
    setRenewing(true);
    await apiPostWithToast('POST /api/chatshare/regenerate', { failMessage: t("The new link wasn't made") });
    // Fetches the link to show. `isRenewing` is still true here, so a second renewal cannot start
    // while the old link is on screen.
    await ask();
    setRenewing(false);
  }
  // The name has to be valid and different. With "cat" in use, typing "cat" leaves the button
  // disabled, and so does an unfinished name that `isName` refuses.
  const isNew = isName(name) && name !== current;
  async function setRoom(event: FormEvent) {
    // Keeps the browser from submitting the form itself, which would load the page again.
    event.preventDefault();
    if (!isNew) return;
    // Empties the field at once. `name` in this call still holds the typed text, because a state
    // change shows up only in the next render, so the line below sends the right name.
    setName('');
    await change({ room: name });
  }

  return (
    <CollapsibleCard id="dataGuest" title={t('Share chat with a guest')} summary={onOff(enabled)}>
      <SwitchRow
        label={t('Public chat link')}
        hintInline={t(
          'Anyone with the link can read your live chat in a browser, with no login. Handy for a co-host who is not at your PC.',
        )}
        checked={enabled}
        onChange={on => void change({ enabled: on })}
      />
      {enabled && (
        <>
          <ConnectionStatePill state={state} label={label} />
          <Field label={t('Guest link')}>
            <div className="sd-line">
              <input
                className="ui-input"
                aria-label={t('Guest link')}
                readOnly
                value={url || t('generating link…')}
                onFocus={({ target }) => target.select()}
              />
              <CopyButton value={url} title={t('Copy the guest link')} />
              <button
                type="button"
                className="ui-btn-secondary"
                title={t('Stops the current link working and makes a new one')}
                disabled={isRenewing}
                onClick={renew}
              >
                {t('New link')}
              </button>
            </div>
          </Field>
          {problem && <Notice tone="warning">{t(problem)}</Notice>}
          <Field
            label={t('Custom link name')}
            hintInline={t(
              'A name makes the link easy to share and keeps it the same, but anyone who guesses it can read along. New link goes back to a random one.',
            )}
          >
            <form className="sd-line" onSubmit={setRoom}>
              <input
                className="ui-input"
                aria-label={t('Custom link name')}
                spellCheck={false}
                placeholder={
                  current && current.length <= SHORT
                    ? t('Link name, now "{name}"', { name: current })
                    : t('Custom link name, like sendaro')
                }
                value={name}
                onChange={({ target }) => setName(cleanName(target.value))}
              />
              <button
                type="submit"
                className="ui-btn-secondary"
                title={t(
                  'Use a fixed, memorable link name instead of a random one. Anyone could guess the link, which is fine for public chat.',
                )}
                disabled={!isNew}
              >
                {t('Set name')}
              </button>
            </form>
          </Field>
        </>
      )}
    </CollapsibleCard>
  );
}
