/*
 * Describes the carousel's place in the navigation: one entry with four tabs, whose code is
 * imported when a tab's load is called. The tabs share one preview, built from the address of the
 * view. Labels go through msg, while the keywords are plain text.
 */
import { msg } from '#shared/msg.ts';
import { linkTo, type PageRecord, type Preview } from '../../../components/nav/record.ts';
import carrousel from './view.ts';

const link = linkTo(carrousel);
/**
 * One object for all tabs. The address in `whole` goes on with an ampersand, so the link must
 * already have a query.
 */
const preview: Preview = {
  width: 720,
  link,
  whole: `${link}&preview=all`,
  profile: ['carrousel', 'carrouselProfile'],
};

export default {
  key: 'carrousel',
  icon: 'film',
  label: msg('Carousel'),
  tutorial: 'add-an-overlay-to-obs',
  tabs: [
    {
      key: 'carrouselContent',
      icon: 'words',
      label: msg('Tips [carousel]'),
      keywords: 'rotating ticker scrolling info cards text picture condition',
      load: () => import('./ContentTab.tsx'),
      preview,
      settings: [msg('Show all tips in preview')],
    },
    {
      key: 'carrouselLayout',
      icon: 'layout',
      label: msg('Layout'),
      keywords: 'position edge align',
      load: () => import('./LayoutTab.tsx'),
      preview,
    },
    {
      key: 'carrouselStyle',
      icon: 'palette',
      label: msg('Style'),
      keywords: 'pill color font padding shadow',
      load: () => import('./StyleTab.tsx'),
      preview,
    },
    {
      key: 'carrouselMotion',
      icon: 'motion',
      label: msg('Motion'),
      keywords: 'timing animation speed',
      load: () => import('./MotionTab.tsx'),
      preview,
    },
  ],
} satisfies PageRecord;
