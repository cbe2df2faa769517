/*
 * Describes the relay's pages to the navigation as plain records with labels, search keywords and
 * a way to open. Three of them load their page on demand, while the setup record runs an action
 * instead.
 */
import { msg } from '#shared/msg.ts';
import type { PageRecord } from '../../components/nav/record.ts';
import { openTab } from '../../services/pageEvents.ts';

const protection: PageRecord = {
  key: 'sendaroProtection',
  icon: 'shield',
  label: msg('Disconnect protection'),
  railLabel: msg('Protection'),
  keywords: 'brb be right back screen drop disconnect internet hold backup clip reconnect',
  // A dynamic import inside a function: the page's code is fetched when load is called, not when
  // this list is read.
  load: () => import('./protection/ProtectionPage.tsx'),
  sections: [msg('Your BRB screen'), msg('Your clips'), msg("How it's been working")],
};

/**
 * Has no load of its own. The action passes the record's own key to openTab, so the two strings
 * must stay equal.
 */
const setup: PageRecord = {
  key: 'sendaroObs',
  icon: 'sparkles',
  label: msg('Your setup'),
  railLabel: msg('Setup'),
  keywords:
    'guide checklist connect obs plugin phone streaming app platforms private test start first stream key server vertical encoder',
  // It opens on Home.
  action: () => openTab('sendaroObs'),
};

const speed: PageRecord = {
  key: 'sendaroSpeed',
  icon: 'activity',
  label: msg('Speed test'),
  tutorial: 'test-your-internet-speed-for-streaming',
  keywords: 'upload bitrate connection internet ping mbps kbps network slow lag',
  load: () => import('./speed/SpeedTestPage.tsx'),
};

/**
 * StreamView passes this same key to onTab while a video is playing.
 */
const video: PageRecord = {
  key: 'sendaroVideo',
  icon: 'film',
  label: msg('Stream a video'),
  tutorial: 'stream-a-recorded-video',
  railLabel: msg('Video'),
  keywords: 'recorded playlist rerun vod loop schedule premiere 24/7 without obs music podcast',
  load: () => import('./video/VideoPage.tsx'),
  sections: [msg('Add your videos'), msg('How it plays')],
};

export default [protection, setup, speed, video];
