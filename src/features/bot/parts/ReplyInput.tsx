import './parts.css';
import {
  fillTemplatePreview,
  SavedKeyHint,
  TokenInput,
  type TokenInputProps,
} from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';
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

/** What the bot will say, and how that will read in chat. */
export function ReplyInput({ samples, tokens = COMMAND_TOKENS, maxLength = 500, ...box }: ReplyInputProps) {
  const preview = fillTemplatePreview(box.value, samples).trim();
  return (
    <div className="bot-reply">
      <TokenInput
        multiline
        placeholder={t("Type { to fill in words like the viewer's name")}
        {...box}
        tokens={tokens}
        maxLength={maxLength}
      />
      <SavedKeyHint texts={[box.value]} />
      {preview && <BotLine text={preview} />}
    </div>
  );
}
