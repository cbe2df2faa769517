/*
 * Chooses which alert the rest of the page edits, and sets what a rule applies to. The upper card
 * lists the default alert and the rules, and can open, add or delete one. The lower card shows the
 * conditions of the chosen rule, or an explanation for the default alert. Selection is passed up
 * by id through `onEdit`, while the rules themselves change through `changeBox` and `changeRule`.
 */
import { ALERT_PLATFORMS, ANY } from '#shared/alertRules.ts';
import { platformLabel } from '#shared/platforms/list.ts';
import { type AlertVariant, sanitizeAlertBoxVariants } from '#shared/settings/alertBox.ts';
import {
  ConfirmButton,
  Field,
  MutedText,
  NumberBox,
  SectionCard,
  SelectMenu,
  SwitchRow,
  TogglePill,
  tellIfFull,
} from '../../../../components/controls/index.ts';
import { t } from '../../../../i18n/index.ts';
import type { BoxProps, RuleProps } from './edited.ts';
import type { TestChoice } from './testAlert.ts';
import {
  findRule,
  kofiHint,
  newRule,
  pressPlatform,
  ruleName,
  spokenTipRule,
  typeLabel,
  typesOf,
} from './variants.ts';

/** The default alert, among the rules by their ids. */
export const DEFAULT_ALERT = 'default';

/**
 * Sets when a rule applies, not how its alert looks. The look sits in `overrides`, which this form
 * can only empty, and the button for that is disabled while there is nothing in them.
 */
function RuleFields({ rule, changeRule }: RuleProps) {
  // Builds both limit fields, which differ only in their key and texts. With 100 and 999 the rule
  // takes events from 100 up to and including 999.
  const amount = (name: 'minAmount' | 'maxAmount', label: string, hint: string) => (
    <Field label={label} hint={hint}>
      <NumberBox
        // The "5" on the way to "500" would give this look to nearly every gift.
        deferred
        min={0}
        value={rule[name]}
        onChange={({ target }) => changeRule({ [name]: target.valueAsNumber })}
      />
    </Field>
  );
  // The events on offer depend on the chosen platforms, with "any" put in front. What a press on a
  // platform does to the rule is worked out by `pressPlatform`, whose answer is merged into the
  // rule, so one press can change more than one field.
  return (
    <>
      <Field label={t('Rule name')}>
        <input
          type="text"
          className="ui-input"
          maxLength={80}
          value={rule.label}
          onChange={event => changeRule({ label: event.target.value })}
        />
      </Field>
      <Field label={t('Platforms')} hint={kofiHint()}>
        {/* biome-ignore lint/a11y/useSemanticElements: a fieldset would bring a look of its own. */}
        <div role="group" className="sd-toggle-pills">
          {([ANY, ...ALERT_PLATFORMS] as const).map(id => (
            <TogglePill
              key={id}
              platform={id === ANY ? undefined : id}
              label={id === ANY ? t('Any platform') : platformLabel(id)}
              checked={rule.platforms.includes(id)}
              onChange={() => changeRule(pressPlatform(rule, id))}
            />
          ))}
        </div>
      </Field>
      <Field label={t('Event')}>
        <SelectMenu
          size="md"
          value={rule.eventType}
          options={[ANY, ...typesOf(rule.platforms)].map(id => ({ value: id, label: typeLabel(id) }))}
          onChange={eventType => changeRule({ eventType: eventType as AlertVariant['eventType'] })}
        />
      </Field>
      {amount(
        'minAmount',
        t('Only from'),
        t(
          'Use this rule only for events at least this big: bits for a cheer, coins for a TikTok gift, the amount for a tip or Super Chat in its own currency, the number gifted for gift subs, viewers for a raid. 0 means any size.',
        ),
      )}
      {amount(
        'maxAmount',
        t('Up to'),
        t(
          '...and at most this big. 0 means no upper limit. Make one rule per tier, for example 1 to 99, 100 to 999, and 1000 with no upper limit.',
        ),
      )}
      <SwitchRow label={t('Enabled')} checked={rule.enabled} onChange={enabled => changeRule({ enabled })} />
      <button
        type="button"
        className="ui-btn-secondary"
        disabled={Object.keys(rule.overrides).length === 0}
        onClick={() => changeRule({ overrides: {} })}
      >
        {t('Clear overrides')}
      </button>
    </>
  );
}

/**
 * `rule` is left out for the default alert. That absence decides what the lower card shows and
 * whether a rule can be deleted.
 */
interface TargetCardProps extends BoxProps, Partial<RuleProps> {
  choice: TestChoice;
  /** By the id of a rule. */
  onEdit: (target: string) => void;
}

/** Which alert is being edited: the default one, or a rule that makes some alerts different. */
export function TargetCard({ box, changeBox, rule, changeRule, choice, onEdit }: TargetCardProps) {
  // The rules as drawn. Adding and deleting below both build a new list from it and never change
  // it in place.
  const { variants } = box;
  // The kind of event chosen for the test also decides which rule the buttons offer, so choosing
  // Twitch and a follow there offers a rule for Twitch follows here.
  const { platform, type } = choice;
  // With a rule for this kind the button leads to it, and disappears if that rule is already open.
  // Without one the button makes a new rule.
  const existing = findRule(variants, platform, type);
  const names = { platform: platformLabel(platform), event: typeLabel(type) };

  // Takes a rule from the list or a fresh one. `includes` compares objects, not ids, so a rule has
  // to be the very object from `variants` to be opened without being added again.
  function open(wanted: AlertVariant) {
    if (!variants.includes(wanted)) {
      // A full list ends it here: nothing is added, and the selection stays where it was.
      if (tellIfFull(variants, sanitizeAlertBoxVariants.most)) return;
      // New rules go to the end, where they win over an older rule that describes an event just as
      // closely.
      changeBox({ variants: [...variants, wanted] });
    }
    // The page looks this id up among its rules, so a new rule has to be added as well as
    // selected. With an id it can't find, it would edit the default alert.
    onEdit(wanted.id);
  }

  return (
    <>
      <SectionCard title={t('Alert type')}>
        <Field label={t('Editing')}>
          <SelectMenu
            size="md"
            value={rule?.id ?? DEFAULT_ALERT}
            options={[
              { value: DEFAULT_ALERT, label: t('Default alert') },
              ...variants.map(item => ({ value: item.id, label: ruleName(item) })),
            ]}
            onChange={onEdit}
          />
        </Field>
        {existing ? (
          existing.id !== rule?.id && (
            <button type="button" className="ui-btn-secondary" onClick={() => onEdit(existing.id)}>
              {t('Edit {platform} {event} rule', names)}
            </button>
          )
        ) : (
          <button type="button" className="ui-btn-secondary" onClick={() => open(newRule(platform, type))}>
            {t('New {platform} {event} rule', names)}
          </button>
        )}
        <button type="button" className="ui-btn-secondary" onClick={() => open(spokenTipRule(variants))}>
          {t('Read tips and donations aloud')}
        </button>
        {rule && (
          <ConfirmButton
            className="ui-btn-danger"
            title={t('Delete rule')}
            confirmContent={t('Click again to delete')}
            confirmTitle={t('Click again to delete this rule')}
            onConfirm={() => {
              // Removes the rule by its id, and with it the overrides it holds, which are stored
              // nowhere else in the box.
              changeBox({ variants: variants.filter(({ id }) => id !== rule.id) });
              // Moves the selection off the deleted id, so that the page does not go on holding an
              // id that no rule has.
              onEdit(DEFAULT_ALERT);
            }}
          >
            {t('Delete rule')}
          </ConfirmButton>
        )}
      </SectionCard>
      <SectionCard title={rule ? rule.label || t('Custom alert') : t('Default alert')}>
        {rule && changeRule ? (
          <RuleFields rule={rule} changeRule={changeRule} />
        ) : (
          <MutedText>
            {t(
              'These settings are the look of every alert. To make one kind of alert different, like Twitch follows, click New rule above. A rule changes only what you set in it.',
            )}
          </MutedText>
        )}
      </SectionCard>
    </>
  );
}
