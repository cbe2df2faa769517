/*
 * Asks for the Kick channel name, which is enough to show the chat, and puts the optional login
 * below it. The name can be typed or, when a Kick user is signed in and no channel is set, taken
 * over with one button. Both ways lowercase the name and end in the same save.
 */
import { channelNameFromUrl } from '#shared/channelName.ts';
import { verbatim } from '#shared/msg.ts';
import { Field, Notice, SavedInput } from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';
import { useAppWindow } from '../../../live/index.tsx';
import type { SetupProps } from '../panel.ts';
import { standingOf } from '../standing.ts';
import { KickLogin } from './KickLogin.tsx';

export function KickSetup({ panel }: SetupProps) {
  const { updateConnection } = useAppWindow();
  const { channel } = panel.connections.kick;
  const signedIn = panel.kickAuth.user?.name;
  // The first name also switches the chat on: that's what it is typed for.
  const save = (name: string) =>
    updateConnection('kick', { channel: name, ...(!channel && { enabled: true }) });
  // The switch is sent only while no channel is stored: a first "anna" sends channel and enabled,
  // whereas changing "anna" to "bob" sends the channel alone, so a chat that was switched off
  // stays off.
  return (
    <>
      {standingOf('kick', panel.facts).trouble === 'name' && (
        <Notice tone="warning">
          {t('Kick did not recognise that name, so its chat is left out. Check the spelling below.')}
        </Notice>
      )}
      <Field
        label={t('Your Kick name')}
        hintInline={t(
          "The name in your Kick channel's address, {address}. It's all that your Kick chat needs to show.",
          { address: 'kick.com/yourchannel' },
        )}
      >
        <SavedInput
          value={channel}
          clean={typed => channelNameFromUrl(typed).toLowerCase()}
          placeholder={verbatim('yourchannel')}
          onSave={save}
        />
      </Field>
      {signedIn && !channel && (
        <button type="button" className="ui-btn" onClick={() => save(signedIn.toLowerCase())}>
          {t("Show {name}'s chat", { name: signedIn })}
        </button>
      )}
      <KickLogin panel={panel} />
    </>
  );
}
