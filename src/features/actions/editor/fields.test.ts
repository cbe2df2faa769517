/*
 * Catches step parameters whose field would show the bare key, and lists them as "type.key";
 * JUMP_FIELDS are exempt.
 */
import { expect, test } from 'vitest';
import { STEP_TYPES } from '#shared/actions/stepTypes.ts';
import { fieldOf, JUMP_FIELDS } from './fields.ts';

test('every field of a step has words of its own', () => {
  const bare = STEP_TYPES.flatMap(({ id, params }) =>
    params
      .filter(param => !JUMP_FIELDS.has(param.key) && fieldOf(id, param).label === param.key)
      .map(({ key }) => `${id}.${key}`),
  );
  expect(bare).toEqual([]);
});
