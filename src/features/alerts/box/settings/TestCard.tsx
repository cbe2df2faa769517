import { useRef, useState } from 'react';
import { platformLabel } from '#shared/platforms/list.ts';
import type { AlertVariant } from '#shared/settings/alertBox.ts';
import { Field, MutedText, SectionCard, SelectMenu } from '../../../../components/controls/index.ts';
import { previewOnlyText, useTestsLocked } from '../../../../components/testMode/index.ts';
import { t } from '../../../../i18n/index.ts';
import { apiPostWithToast } from '../../../../services/api.ts';
import { ALERT_PLATFORMS } from '../rules.ts';
import { TrySound } from './TrySound.tsx';
import { sampleEvent, type TestChoice } from './testAlert.ts';
import { typeFor, typeLabel, typesOf } from './variants.ts';

/** A double click sends one alert. */
const DOUBLE_CLICK_MS = 250;
const SENT_MS = 350;

interface TestCardProps {
  choice: TestChoice;
  onChoose: (choice: TestChoice) => void;
  rule: AlertVariant | undefined;
  /** Sends what waits to be saved: the overlay alerts by the stored settings. */
  saved: () => Promise<boolean>;
}

export function TestCard({ choice, onChoose, rule, saved }: TestCardProps) {
  const isLocked = useTestsLocked();
  const [isSent, setSent] = useState(false);
  const clickedAt = useRef(Number.NEGATIVE_INFINITY);
  const { platform, type, user } = choice;

  async function send() {
    const now = performance.now();
    const isDouble = now - clickedAt.current < DOUBLE_CLICK_MS;
    clickedAt.current = now;
    if (isDouble) return;
    setSent(true);
    const answer =
      (await saved()) &&
      (await apiPostWithToast('POST /api/chat/inject', {
        query: { asTest: '1' },
        body: { message: sampleEvent(choice, rule) },
        failMessage: t('Could not send the test alert'),
      }));
    setTimeout(setSent, answer ? SENT_MS : 0, false);
  }

  return (
    <SectionCard title={t('Test preview')}>
      <Field label={t('Platform')}>
        <SelectMenu
          size="md"
          value={platform}
          options={ALERT_PLATFORMS.map(id => ({ value: id, label: platformLabel(id) }))}
          onChange={next => onChoose({ ...choice, platform: next, type: typeFor([next], type) })}
        />
      </Field>
      <Field label={t('Event')}>
        <SelectMenu
          size="md"
          value={type}
          options={typesOf([platform]).map(id => ({ value: id, label: typeLabel(id) }))}
          onChange={next => onChoose({ ...choice, type: next })}
        />
      </Field>
      <Field label={t('Username')}>
        <input
          type="text"
          className="ui-input"
          placeholder={t('Username')}
          maxLength={80}
          value={user}
          onChange={event => onChoose({ ...choice, user: event.target.value })}
        />
      </Field>
      <div className="sd-line">
        <button type="button" className="ui-btn" disabled={isSent} onClick={send}>
          {isSent ? t('Sent') : rule ? t('Test selected alert') : t('Test alert')}
        </button>
        <TrySound>{t('Test sound')}</TrySound>
      </div>
      {isLocked && <MutedText>{previewOnlyText()}</MutedText>}
      {rule && (
        <MutedText>
          {t("Test plays this rule's look when the platform and event picked above match the rule.")}
        </MutedText>
      )}
    </SectionCard>
  );
}
