import type { ActionStep } from '#shared/settings/actions.ts';
import { toText } from '#shared/settings/rules.ts';
import { stepType } from '../sentences.ts';
import { fieldOf, JUMP_FIELDS } from './fields.ts';

const MOST = 3;

/** What a closed step shows of itself: the texts and numbers that the streamer has put in. */
export function stepBrief(step: ActionStep): string {
  const params = stepType(step.type)?.params ?? [];
  return params
    .filter(({ key, type }) => type !== 'bool' && type !== 'json' && !JUMP_FIELDS.has(key))
    .filter(param => {
      const { choices, records } = fieldOf(step.type, param);
      return !choices && !records;
    })
    .map(({ key, type }) => {
      const value = toText(step[key]).trim();
      return key === 'ms' && type === 'number' && value ? `${Number(value) / 1000} s` : value;
    })
    .filter(Boolean)
    .slice(0, MOST)
    .join(' · ');
}
