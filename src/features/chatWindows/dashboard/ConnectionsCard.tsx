/*
 * Lists four platform connections, two of which can be renamed, started and stopped here. A row
 * with `onSave` gets a name field and a button; a row without it shows the account as text. The
 * field hands its save to `saving`, and `connect` waits for that promise before it posts, so the
 * server isn't asked to connect while the new name is still being saved. The state shown comes
 * from the live `statuses`, not from the answer to the post.
 */
import { useRef, useState } from 'react';
import { channelNameFromUrl } from '#shared/channelName.ts';
import { PlatformIcon, SavedInput } from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';
import { connectionState } from '../../../live/connectionState.ts';
import { useAppWindow, useLive } from '../../../live/index.tsx';
import { useAccounts } from '../../../live/useAccounts.ts';
import { apiPostWithToast } from '../../../services/api.ts';
import { platformDescriptor } from '../../../theme/platforms.ts';
import { Card, Pill } from './Pill.tsx';

interface RowProps {
  platform: 'tiktok' | 'kick' | 'twitch' | 'youtube';
  /** The account that is read. */
  account: string;
  placeholder?: string;
  /** For platforms that are connected here. */
  onSave?: (name: string) => Promise<boolean>;
}

function Row({ platform, account, placeholder, onSave }: RowProps) {
  // Undefined while the platform has no entry, hence the optional reads of `state` and `error`.
  const status = useLive('statuses', statuses => statuses[platform]);
  const { word, tone, isActive } = connectionState(status?.state);
  const { label } = platformDescriptor(platform);
  const error = status?.error;
  /** A press on "Go" leaves the field first, and must find the new name there. */
  const saving = useRef<Promise<boolean>>(Promise.resolve(true));
  // The text being edited, or null when nobody is typing. It serves only to decide whether "Go"
  // can be pressed, so a first name opens the button before it is saved. An emptied field is ''
  // and not null, so `??` keeps it and the saved account doesn't count.
  const [typed, setTyped] = useState<string | null>(null);

  // A save that resolves to false ends here, and nothing is posted; before the first save the ref
  // holds true. The result goes back to the pill, which shows its tick only for a truthy one.
  async function connect(action: 'connect' | 'disconnect') {
    return (
      (await saving.current) &&
      apiPostWithToast('POST /api/connect/:platform', { params: { platform }, body: { action } })
    );
  }

  return (
    <li className="dashboard-connection">
      <PlatformIcon platform={platform} size={18} isNamed />
      <div>
        <span className="dashboard-platform">
          {label}
          <i
            className="sd-dot"
            role="img"
            data-tone={tone}
            title={error ? `${word}: ${error}` : word}
            aria-label={word}
          />
        </span>
        {error && <small className="dashboard-error">{error}</small>}
        {onSave ? (
          // biome-ignore lint/a11y/noStaticElementInteractions: listens to the field in it.
          <span
            onBlur={() => setTyped(null)}
            onInput={({ target }) => setTyped((target as HTMLInputElement).value)}
            onKeyDown={({ key, nativeEvent }) => {
              // Enter that ends an input method's composition is ignored, and so is Enter on an
              // active connection, because this key only starts one.
              if (key === 'Enter' && !nativeEvent.isComposing && !isActive) void connect('connect');
            }}
          >
            <SavedInput
              translate="no"
              ariaLabel={label}
              placeholder={placeholder}
              value={account}
              clean={channelNameFromUrl}
              onSave={name => {
                // Keeps the promise and not its result, so that a press right after can wait for a
                // save still under way. A later save replaces an earlier one.
                saving.current = onSave(name);
              }}
            />
          </span>
        ) : (
          <small translate={account ? 'no' : undefined}>
            {account ? `@${account}` : t('Not configured')}
          </small>
        )}
      </div>
      {onSave && (
        <Pill
          label={isActive ? t('Stop') : t('Go')}
          isDangerous={isActive}
          disabled={!isActive && channelNameFromUrl(typed ?? account) === ''}
          onPress={() => connect(isActive ? 'disconnect' : 'connect')}
        />
      )}
    </li>
  );
}

/** Starts and stops the chats that are read by name. */
export function ConnectionsCard() {
  const { updateConnection } = useAppWindow();
  const { tiktok, kick } = useLive('connections');
  // For the two rows without `onSave`: a missing account becomes '' and shows as "Not configured".
  const accounts = useAccounts();
  return (
    <Card title={t('Connections')}>
      <ul>
        <Row
          platform="tiktok"
          account={tiktok.username}
          placeholder={t('username (no @)')}
          onSave={username => updateConnection('tiktok', { username })}
        />
        <Row
          platform="kick"
          account={kick.channel}
          placeholder={t('channel slug')}
          onSave={channel => updateConnection('kick', { channel })}
        />
        <Row platform="twitch" account={accounts.twitch ?? ''} />
        <Row platform="youtube" account={accounts.youtube ?? ''} />
      </ul>
    </Card>
  );
}
