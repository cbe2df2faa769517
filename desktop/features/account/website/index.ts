import type { Translate } from '#shared/platforms/capabilities.ts';
import type { CloudAccount } from '../../../connectors/cloudLink/index.ts';
import { createAnswers } from './answers.ts';
import { createLivePages } from './livePages.ts';
import { createWebsiteRules } from './rules.ts';

interface Deps {
  cloud: CloudAccount;
  /** Of the app's own server. */
  port: number;
  /** By which that server knows the website. */
  headers: Record<string, string>;
  /** Whether the streamer lets the website change anything. */
  allowEdits: () => boolean;
  /** As pages on this PC see them. */
  settings: () => object;
  t: Translate;
}

/** The app as the service's website shows it, from anywhere. */
export const createWebsite = ({ cloud, port, headers, allowEdits, settings, t }: Deps) => ({
  answer: createAnswers({ cloud, port, headers, rules: createWebsiteRules({ allowEdits, settings, t }), t }),
  pages: createLivePages({ cloud, port }),
});
