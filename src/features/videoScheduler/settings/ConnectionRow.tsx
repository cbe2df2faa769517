/*
 * Shows one platform's connection and, except for YouTube, a form to enter, change or remove its
 * access. The form's texts are local, while the pill and the name come from the connection the
 * parent passes in. Connecting and disconnecting both go through send, which closes the form after
 * a successful request and then lets the parent refresh. YouTube's button instead sends a page
 * event that asks for the connections to be opened.
 */
import { useState } from 'react';
import { channelNameFromUrl } from '#shared/channelName.ts';
import type { SchedulerConnection, SchedulerPlatform } from '#shared/contract/videoScheduler.ts';
import { SECRET_MASK } from '#shared/secretMask.ts';
import { SecretInput, StatusPill, ToldLine } from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';
import { apiRequest } from '../../../services/api.ts';
import { tell as tellPage } from '../../../services/pageEvents.ts';
import { Mark, PLATFORM_NAMES } from '../platforms.tsx';
import { useSaving } from './useSaving.ts';

interface ConnectionRowProps {
  platform: SchedulerPlatform;
  /**
   * Undefined counts as not connected, just like an entry whose `connected` is false.
   */
  connection: SchedulerConnection | undefined;
  onSaved: () => Promise<void>;
}

/** The access by which the publisher reaches one platform. */
export function ConnectionRow({ platform, connection, onSaved }: ConnectionRowProps) {
  const { isSaving, told, tell, save } = useSaving();
  // Stays false for YouTube, as its button never calls toggle.
  const [isOpen, setOpen] = useState(false);
  const [username, setUsername] = useState('');
  const [accessToken, setToken] = useState('');
  const name = PLATFORM_NAMES[platform];
  const isConnected = connection?.connected ?? false;

  // Serves Connect, Edit and Cancel alike, so it runs on opening and on closing.
  function toggle() {
    setOpen(!isOpen);
    // Starts from the saved name each time, so a name that was typed and then cancelled is gone at
    // the next opening.
    setUsername(connection?.username ?? '');
    // Removes the message of an earlier try, which would otherwise stand under a freshly opened
    // form.
    tell(null);
  }
  // `said` is the message for success, worded by the caller beforehand. Disconnect calls this
  // directly with empty texts and so passes by the check in connect that both fields are filled.
  async function send(fields: { connected: boolean; username: string; accessToken: string }, said: string) {
    // YouTube's access isn't set through this request, so nothing is sent for it even if a caller
    // tries.
    if (platform === 'youtube') return;
    const isDone = await save(async () => {
      await apiRequest('POST /api/video-scheduler/connections', { body: { platform, ...fields } });
      return said;
    });
    // After a failure the form stays open with what was typed, ready for another try.
    if (!isDone) return;
    setOpen(false);
    setUsername('');
    // The token leaves the form's state once it is saved, and the next opening starts with a blank
    // field.
    setToken('');
    // The row can't update its own pill or name; they change when the parent passes a new
    // connection, so it is told once the form is cleared.
    await onSaved();
  }
  function connect() {
    // The saved one stays until another is typed.
    const token = accessToken.trim() || (isConnected ? SECRET_MASK : '');
    // For a connected platform with a blank token field, the mask goes out as the token, so
    // changing only the username passes the check below. Without a connection the token stays
    // empty and the check stops it.
    const typed = { username: username.trim(), accessToken: token };
    if (!typed.username || !typed.accessToken) {
      return tell({ ok: false, text: t('Username and access token are required') });
    }
    // Only the message shortens what was typed, in case it is a link to a profile; the request
    // carries the trimmed text as it is.
    const said = t('{platform} connected as @{name}', {
      platform: name,
      name: channelNameFromUrl(typed.username),
    });
    return send({ connected: true, ...typed }, said);
  }

  return (
    <div className="sd-list scheduler-connection">
      <div className="sd-line">
        <Mark platform={platform} />
        <b>{name}</b>
        <StatusPill tone={isConnected ? 'success' : 'neutral'}>
          {isConnected ? t('Connected') : t('Not connected')}
        </StatusPill>
        {isConnected && connection?.username && (
          <span className="sd-hint">@{channelNameFromUrl(connection.username)}</span>
        )}
        {platform === 'youtube' ? (
          <button
            type="button"
            className="ui-btn-secondary ui-btn-sm scheduler-end"
            onClick={() => tellPage('sendaro:open-connections', { platform })}
          >
            {isConnected ? t('Open Platforms') : t('Sign in')}
          </button>
        ) : (
          <button
            type="button"
            className="ui-btn-secondary ui-btn-sm scheduler-end"
            aria-expanded={isOpen}
            onClick={toggle}
          >
            {isConnected ? t('Edit') : t('Connect')}
          </button>
        )}
      </div>
      {isOpen && (
        <>
          <input
            className="ui-input"
            placeholder={t('{platform} username / handle', { platform: name })}
            aria-label={t('{platform} username or handle', { platform: name })}
            value={username}
            onChange={event => setUsername(event.target.value)}
          />
          <SecretInput
            saved={isConnected}
            placeholder={t('Access token')}
            ariaLabel={t('{platform} access token', { platform: name })}
            value={accessToken}
            onChange={setToken}
          />
          <p className="sd-hint">
            {t(
              'Get your access token from your {platform} developer app. Stored in your local Supabase config.',
              {
                platform: name,
              },
            )}
          </p>
          <div className="sd-line">
            <button type="button" className="ui-btn ui-btn-sm" disabled={isSaving} onClick={connect}>
              {isSaving ? t('Saving…') : t('Save')}
            </button>
            {isConnected && (
              <button
                type="button"
                className="ui-btn-danger ui-btn-sm"
                disabled={isSaving}
                onClick={() => send({ connected: false, username: '', accessToken: '' }, t('Disconnected'))}
              >
                {t('Disconnect')}
              </button>
            )}
            <button type="button" className="ui-btn-ghost ui-btn-sm" onClick={toggle}>
              {t('Cancel')}
            </button>
          </div>
        </>
      )}
      <ToldLine told={told} />
    </div>
  );
}
