/*
 * Lets the streamer write a line for the bot and shows beneath it how chat will see it. The text
 * from useReply feeds two paths: as typed, it is searched for saved keys; with its tokens filled
 * by samples, it becomes the preview. That filled text is also what gets measured against the
 * limits of the connected chats.
 */
import './parts.css';
import { holdsKeyId } from '#shared/keyId.ts';
import { longestLine, platformIds, platformLabel } from '#shared/platforms/list.ts';
import { own } from '#shared/settings/rules.ts';
import {
  fillTemplatePreview,
  MutedText,
  SavedKeyHint,
  TokenInput,
  type TokenInputProps,
} from '../../../components/controls/index.ts';
import { useReply } from '../../../components/controls/useReply.ts';
import { formatNumber, t } from '../../../i18n/index.ts';
import { useSetting } from '../../../live/index.tsx';
import { useConnected } from '../../../live/useConnected.ts';
import { useCloudLink } from '../../account/index.ts';
import { COMMAND_TOKENS } from './tokens.ts';

interface ReplyInputProps
  extends Pick<TokenInputProps, 'value' | 'onChange' | 'tokens' | 'placeholder' | 'ariaLabel' | 'maxLength'> {
  /** What some tokens come to, in place of the usual samples. */
  samples?: Readonly<Record<string, string>>;
}

/** How a line of the bot reads in chat. */
export const BotLine = ({ text }: { text: string }) => (
  <p className="bot-line">
    <b>{t('Sendaro Bot:')}</b> <span translate="no">{text}</span>
  </p>
);

/** Other keys never leave this PC. */
function KeptByAccount() {
  const { link } = useCloudLink();
  // A link that hasn't loaded counts as not signed in, so the note stays away until the account is
  // known.
  if (!link?.signedIn) return null;
  return (
    <MutedText>
      {t('Your Sendaro account keeps this key too, so that its bot can answer while this PC is off.')}
    </MutedText>
  );
}

/** The chats that have no room for all of it. */
function CutSomewhere({ text }: { text: string }) {
  const connected = useConnected();
  const { platforms } = useSetting('sendaroBot');
  // A platform missing from the settings counts as on, since only an explicit false excludes it.
  // With a limit of 200, a text of 200 letters passes and 201 brings the note.
  return platformIds({ can: 'canSend' })
    .filter(id => connected.includes(id) && own(platforms, id) !== false && text.length > longestLine(id))
    .map(id => (
      <MutedText key={id}>
        {t('{platform} shows only the first {count} letters.', {
          platform: platformLabel(id),
          count: formatNumber(longestLine(id)),
        })}
      </MutedText>
    ));
}

/** What the bot will say, and how that will read in chat. */
export function ReplyInput({
  samples,
  tokens = COMMAND_TOKENS,
  maxLength = 500,
  value,
  onChange,
  ...more
}: ReplyInputProps) {
  // box is spread after the caller's props below, so what useReply supplies wins over them.
  const { said, box } = useReply(value, onChange);
  // With the sample value '90', "{value} seconds" previews as "90 seconds". Trimming turns a line
  // of mere spaces into an empty one, which hides the preview.
  const preview = fillTemplatePreview(said, samples).trim();
  return (
    <div className="bot-reply">
      <TokenInput
        multiline
        placeholder={t("Type { to fill in words like the viewer's name")}
        {...more}
        {...box}
        tokens={tokens}
        maxLength={maxLength}
      />
      <SavedKeyHint texts={[said]} />
      {holdsKeyId(said) && <KeptByAccount />}
      {preview && <BotLine text={preview} />}
      <CutSomewhere text={preview} />
    </div>
  );
}
