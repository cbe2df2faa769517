/*
 * Draws a small mock-up of YouTube's live page with the written steps below it. The picture is
 * built from markup, so its labels go through translation like the rest. Its `data-step` numbers
 * and the order of the steps belong together: 1 is the copy button, 2 the Key menu. The third
 * step, Auto-start, has no mark in the picture.
 */
import './youtube.css';
import { ChevronDown, Copy, Settings } from 'lucide-react';
import { BoldText } from '../../../components/widgets/index.ts';
import { t } from '../../../i18n/index.ts';

/** A picture of YouTube's live page that shows where its stream key is copied. */
export function YoutubeKeyGuide({ isSecond = false }: { isSecond?: boolean }) {
  // The double asterisks are for BoldText and must stay paired in translations. Only the second
  // step depends on `isSecond`: another YouTube destination needs a key of its own, while a first
  // one keeps the default.
  const steps = [
    t('The **copy button** at the top right copies your stream key. Paste it below.'),
    isSecond
      ? t(
          'Before you copy, open the **Key** menu and pick **Create new stream key**: your other YouTube already uses the default one.',
        )
      : t(
          'The **Key** menu next to it picks another key or makes a new one. Keep the default one: it stays the same every stream.',
        ),
    t(
      'In the stream settings on the same page, turn on **Auto-start**. With it off, YouTube gets your stream but stays in preview until you press Go live there.',
    ),
  ];
  // A screen reader meets the mock-up as one image with one label. Its inner parts are hidden, so
  // that chips and buttons that do nothing are not read out as real controls.
  return (
    <div className="sd-stack">
      <div
        className="youtube-page"
        role="img"
        aria-label={t(
          "YouTube's live page: at the top right of the preview, the Key menu and then the Copy button, which copies your stream key",
        )}
      >
        <div aria-hidden="true">
          <span className="youtube-chip youtube-no-data">{t('No data')}</span>
          <span className="youtube-chip" data-step="2">
            {t('Key: Default stream key')}
            <ChevronDown size={12} />
          </span>
          <span className="youtube-round">
            <Settings size={14} />
          </span>
          <span className="youtube-round" data-step="1">
            <Copy size={14} />
          </span>
        </div>
        <p aria-hidden="true">
          <b>{t('Connect your encoder to go live')}</b>
          {t('Copy and paste a stream key into your encoder')}
        </p>
      </div>
      <ol className="sd-steps">
        {steps.map(step => (
          <li key={step}>
            <BoldText>{step}</BoldText>
          </li>
        ))}
      </ol>
    </div>
  );
}
