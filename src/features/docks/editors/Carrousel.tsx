/*
 * Puts the carousel's four settings pages, borrowed from the widgets feature, behind one row of
 * tabs, with the content page open first.
 */
import { msg } from '../../../i18n/index.ts';
import {
  CarrouselContentTab,
  CarrouselLayoutTab,
  CarrouselMotionTab,
  CarrouselStyleTab,
} from '../../widgets/index.ts';
import { Parts } from './Parts.tsx';

/**
 * The first row is the page that opens, and the labels have to differ, as Parts finds a page by
 * its label.
 */
const PARTS = [
  [msg('Tips [carousel]'), CarrouselContentTab],
  [msg('Layout'), CarrouselLayoutTab],
  [msg('Style'), CarrouselStyleTab],
  [msg('Motion'), CarrouselMotionTab],
] as const;

export default function Carrousel() {
  return <Parts parts={PARTS} />;
}
