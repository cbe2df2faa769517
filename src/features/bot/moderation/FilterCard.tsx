/*
 * Draws the card of one moderation filter from its entry in the FILTERS table. The entry says
 * which list and number fields exist and what their limits are, while the values come from
 * bot.autoMod under the same key. The switch, list, numbers and penalty all report through one
 * change function, which writes back to that key.
 */
import { own, toNumber } from '#shared/settings/rules.ts';
import { Switch, TagListInput } from '../../../components/controls/index.ts';
import { toast } from '../../../components/layers/index.ts';
import { Collapse } from '../../../components/motion/index.ts';
import { t } from '../../../i18n/index.ts';
import { BotRow, NumberRow } from '../parts/rows.tsx';
import { useBot } from '../useBot.ts';
import { type FILTERS, hasLadder } from './filters.ts';
import { Penalty } from './Penalty.tsx';
import { Unchecked } from './Unchecked.tsx';

export function FilterCard({ filter }: { filter: (typeof FILTERS)[number] }) {
  const { bot, patchIn } = useBot();
  // A filter without numbers, such as blockRepeat, gets an empty array here, so the map over it
  // draws no rows.
  const { key, title, about, list, numbers = [] } = filter;
  const rule = bot.autoMod[key];
  // Field names come from the table as plain strings, hence the loose object type. The filter's
  // whole object is returned, so its other fields are spread in first: { percent: 70 } on
  // blockCaps leaves enabled and minLength as they were.
  const change = (fields: object) => patchIn('autoMod', newest => ({ [key]: { ...newest[key], ...fields } }));

  // For a filter that is on, undefined leaves the data-off attribute out, where false would still
  // write it.
  return (
    <li className="bot-entry" data-off={!rule.enabled || undefined}>
      <div className="bot-entry-head">
        <Switch checked={rule.enabled} ariaLabel={t(title)} onChange={enabled => change({ enabled })} />
        <span className="bot-entry-title">
          <b>{t(title)}</b>
        </span>
      </div>
      <p className="sd-hint">{t(about)}</p>
      {filter.catch && <p className="sd-hint">{t(filter.catch)}</p>}
      <Collapse show={rule.enabled} gap={14}>
        <div className="sd-stack">
          <Unchecked exempt={rule.exempt} />
          {list && (
            <BotRow wide label={t(list.label)} hint={list.hint && t(list.hint)}>
              <TagListInput
                format="string"
                value={own(rule, list.name)}
                placeholder={t(list.placeholder)}
                emptyText={t(list.emptyText)}
                onChange={text => {
                  // The store would cut the last word in two.
                  if (text.length > list.maxLetters)
                    toast.error(t('This list is full. Remove something first.'));
                  else change({ [list.name]: text });
                }}
              />
            </BotRow>
          )}
          {numbers.map(({ name, label, hint, ...range }) => (
            <NumberRow
              key={name}
              label={t(label)}
              hint={hint && t(hint)}
              {...range}
              value={toNumber(own(rule, name))}
              onChange={value => change({ [name]: value })}
            />
          ))}
          <Penalty
            rule={rule}
            hasLadder={hasLadder(bot.autoMod)}
            exemptHint={t('These viewers (and you) skip this rule.')}
            ownHint={t("Use this filter's own action instead of the escalation ladder.")}
            onChange={change}
          />
        </div>
      </Collapse>
    </li>
  );
}
