import { CheckCheck, Clock, Sparkles } from 'lucide-react';
import { Fragment, type ReactNode, useState } from 'react';
import { verbatim } from '#shared/msg.ts';
import { LogoTile } from '../../../components/motion/index.ts';
import { t } from '../../../i18n/index.ts';
import { LightMarkup } from '../markup/LightMarkup.tsx';
import { AttachmentView } from './AttachmentView.tsx';
import { OriginalText, TranslationNote } from './Translation.tsx';
import { messageTimeLabel } from './times.ts';
import { type HelpMessage, isHelperAnswer } from './types.ts';

export const HelperNameTag = () => (
  <span className="help-helper">
    {t('Sendaro helper')}
    <span>
      <Sparkles size={10} aria-hidden="true" />
      {t('Automatic answer')}
    </span>
  </span>
);

/** What stands in one line, parted by dots. */
const Foot = ({ parts }: { parts: readonly ReactNode[] }) => (
  <div className="help-foot">
    {parts.filter(Boolean).map((part, index) => (
      <Fragment key={index}>
        {index > 0 && ' · '}
        {part}
      </Fragment>
    ))}
  </div>
);

function Receipt({ readAt, otherName }: { readAt: HelpMessage['readAt']; otherName: string }) {
  if (!readAt) {
    return (
      <span title={t('Not seen yet')}>
        <Clock size={11} aria-hidden="true" /> {t('Sent')}
      </span>
    );
  }
  const when = messageTimeLabel(readAt);
  return (
    <span
      title={
        otherName ? t('{name} saw it {when}', { name: otherName, when }) : t('They saw it {when}', { when })
      }
    >
      <CheckCheck size={12} aria-hidden="true" /> {t('Seen {when}', { when })}
    </span>
  );
}

export interface MessageBubbleProps {
  message: HelpMessage;
  mine: boolean;
  otherName: string;
  /** Shown to the streamer, for whom the whole team is one. */
  team: boolean;
  /** Of its group. */
  last: boolean;
  receipt?: boolean;
  /** Without a name under it. */
  bare?: boolean;
  /** More about an automatic answer. */
  log?: ReactNode;
}

export function MessageBubble({
  message,
  mine,
  otherName,
  team,
  last,
  receipt = false,
  bare = false,
  log,
}: MessageBubbleProps) {
  const { body, bodyEn, lang, auto, helper, files = [], createdAt, readAt } = message;
  const [showsOriginal, setShowsOriginal] = useState(false);
  const isTranslated = Boolean(bodyEn && lang);
  const text = isTranslated ? bodyEn! : body;
  const time = messageTimeLabel(createdAt);
  const attached = files.map(file => <AttachmentView key={file.id} file={file} />);

  if (team && !mine) {
    const name = isHelperAnswer(message) ? <HelperNameTag /> : auto ? t('Automatic reply') : otherName;
    return (
      <div className="help-message" data-last={last || undefined}>
        {last && <LogoTile size={28} />}
        <div>
          {attached}
          {text && (
            <div className="help-bubble">
              <LightMarkup text={text} />
            </div>
          )}
          {last && !bare && <Foot parts={[name, time]} />}
        </div>
      </div>
    );
  }

  const note = isTranslated && (
    <TranslationNote
      lang={lang!}
      own={mine && !auto}
      open={showsOriginal}
      onToggle={() => setShowsOriginal(!showsOriginal)}
    />
  );
  const original = isTranslated && <OriginalText message={message} open={showsOriginal} />;

  if (auto) {
    return (
      <div className="help-auto">
        {attached}
        <LightMarkup text={text} />
        {original}
        <Foot parts={[verbatim(helper ? 'Sendaro helper' : 'Automatic message'), time, note]} />
        {log}
      </div>
    );
  }

  const name = !team && (mine ? t('You') : otherName);
  return (
    <div className="help-message" data-mine={mine || undefined} data-last={last || undefined}>
      <div>
        {attached}
        {text && (
          <div className="help-bubble">
            <LightMarkup text={text} />
            {original}
          </div>
        )}
        {last ? (
          <Foot parts={[name, time, note, receipt && <Receipt readAt={readAt} otherName={otherName} />]} />
        ) : (
          note && <Foot parts={[note]} />
        )}
      </div>
    </div>
  );
}
