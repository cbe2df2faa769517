/*
 * Puts together TikTok's settings: the username, the sign key and the signed-in page feed. The
 * values are read from the connections in the panel's facts, and each control saves through
 * updateConnection with just the fields it changes. A warning about the name stands above them
 * when the platform's standing calls for it.
 */
import { channelNameFromUrl } from '#shared/channelName.ts';
import { Field, Notice, SavedInput } from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';
import { useAppWindow } from '../../../live/index.tsx';
import type { SetupProps } from '../panel.ts';
import { standingOf } from '../standing.ts';
import { TiktokPageFeed } from './TiktokPageFeed.tsx';
import { TiktokSignKey } from './TiktokSignKey.tsx';

export function TiktokSetup({ panel: { facts } }: SetupProps) {
  const { updateConnection } = useAppWindow();
  // pageCaptureEnabled may be missing, and the comparison with false below makes a missing value
  // count as on.
  const { username, signApiKey, pageCaptureEnabled } = facts.connections.tiktok;
  // The notice answers to the 'name' trouble alone, which standingOf gives when a typed username
  // got the 'not_found' error.
  return (
    <>
      {standingOf('tiktok', facts).trouble === 'name' && (
        <Notice tone="warning">
          {t('TikTok did not recognise that name, so its chat is left out. Check the spelling below.')}
        </Notice>
      )}
      <Field
        label={t('Username (without @)')}
        hintInline={t('Streamer must be live. Reads chat, likes, gifts, joins.')}
      >
        <SavedInput
          value={username}
          clean={channelNameFromUrl}
          placeholder={t('e.g. sendaro')}
          onSave={name =>
            // The first name also switches the chat on: that's what it is typed for.
            updateConnection('tiktok', { username: name, ...(!username && { enabled: true }) })
          }
        />
      </Field>
      <TiktokSignKey value={signApiKey} onSave={key => updateConnection('tiktok', { signApiKey: key })} />
      <TiktokPageFeed
        enabled={pageCaptureEnabled !== false}
        onToggle={enabled => updateConnection('tiktok', { pageCaptureEnabled: enabled })}
      />
    </>
  );
}
