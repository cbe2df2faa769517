/*
 * Puts the style and motion pages of the likes widget behind tabs, with style open first.
 */
import { msg } from '../../../i18n/index.ts';
import { LikesMotionTab, LikesStyleTab } from '../../widgets/index.ts';
import { Parts } from './Parts.tsx';

const PARTS = [
  [msg('Style'), LikesStyleTab],
  [msg('Motion'), LikesMotionTab],
] as const;

export default function Likes() {
  return <Parts parts={PARTS} />;
}
