/*
 * Draws the fields that a test alert is built from: platform, event and username. It keeps no
 * state of its own: each edit hands the parent a whole new choice, which comes back as a prop and
 * narrows the events on offer to those the platform can send.
 */
import { ALERT_PLATFORMS } from '#shared/alertRules.ts';
import { platformLabel } from '#shared/platforms/list.ts';
import type { AlertVariant } from '#shared/settings/alertBox.ts';
import { Field, MutedText, SectionCard, SelectMenu } from '../../../../components/controls/index.ts';
import { previewOnlyText, useTestsLocked } from '../../../../components/testMode/index.ts';
import { t } from '../../../../i18n/index.ts';
import type { TestChoice } from './testAlert.ts';
import { kofiHint, typeFor, typeLabel, typesOf } from './variants.ts';

interface TestCardProps {
  choice: TestChoice;
  onChoose: (choice: TestChoice) => void;
  /**
   * Only whether there is one matters here: it adds the line about when the rule's look is played.
   */
  rule: AlertVariant | undefined;
}

/** What a test alert is made of. */
export function TestCard({ choice, onChoose, rule }: TestCardProps) {
  // A lock adds a line of text below the fields, which can still be edited.
  const isLocked = useTestsLocked();
  const { platform, type, user } = choice;

  // A new platform passes the old type through typeFor, or the event menu could hold a value that
  // isn't among its options. Going from Kick to TikTok, "raid" becomes "follow", while "gift"
  // would stay.
  return (
    <SectionCard title={t('Test preview')}>
      <Field label={t('Platform')} hint={kofiHint()}>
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
      {isLocked && <MutedText>{previewOnlyText()}</MutedText>}
      {rule && (
        <MutedText>
          {t("Test plays this rule's look when the platform and event picked above match the rule.")}
        </MutedText>
      )}
    </SectionCard>
  );
}
