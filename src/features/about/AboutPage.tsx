/*
 * The page with the app's version, first aid for common trouble, links to help and the
 * diagnostics. It asks the app for the diagnostics once it is on screen and hands the result, with
 * a way to ask again, to the diagnostics card. The version doesn't wait for that answer: until it
 * comes, or if it fails, the app info known elsewhere is shown.
 */
import './about.css';
import { BookOpen, GraduationCap, LifeBuoy, MessagesSquare } from 'lucide-react';
import { useCallback, useEffect, useState } from 'react';
import type { Diagnostics } from '#shared/contract/backup.ts';
import { SectionCard } from '../../components/controls/index.ts';
import { msg, t } from '../../i18n/index.ts';
import { apiRequest } from '../../services/api.ts';
import { useAppInfo } from '../../services/appInfo.ts';
import { sitePageUrl } from '../../services/siteApi.ts';
import { AboutUpdateRow } from './AboutUpdateRow.tsx';
import { DiagnosticsCard } from './DiagnosticsCard.tsx';
import { LogRetentionCard } from './LogRetentionCard.tsx';

/**
 * Drawn as a numbered list in this order, each step going further than the one before. The text is
 * also the React key, so no two steps may be the same.
 */
const FIRST_AID = [
  msg(
    'Chat or alerts stopped after your PC slept or the Wi-Fi dropped? Twitch, YouTube, Kick and TikTok reconnect by themselves a few seconds after the connection is back. Nothing to press.',
  ),
  msg(
    'Still not back after a minute? Open Platforms in the top bar and check the platform says it is signed in.',
  ),
  msg(
    'Still stuck? Copy the diagnostics below and send them with your message. They hold no passwords or chat.',
  ),
];

/**
 * Paths of the website; sitePageUrl makes the full address when the page is drawn.
 */
const LINKS = [
  { to: '/contact', icon: LifeBuoy, label: msg('Contact support') },
  { to: '/tutorials', icon: GraduationCap, label: msg('Tutorials') },
  { to: '/guides', icon: BookOpen, label: msg('Setup guides') },
  { to: '/discord', icon: MessagesSquare, label: msg('Discord community') },
];

/**
 * A failed request is swallowed and leaves the facts as they were: null at first, or the earlier
 * answer after a refresh. As asked turns true either way, null facts with asked set mean that the
 * request failed, not that it is still running.
 */
function useDiagnostics() {
  const [facts, setFacts] = useState<Diagnostics | null>(null);
  // Stays true from the first answer on; a refresh doesn't set it back.
  const [asked, setAsked] = useState(false);
  // Keeps the same identity between renders. The effect below depends on it, and a new function
  // each time would send a request after every render.
  const ask = useCallback(
    () =>
      apiRequest('GET /api/diagnostics')
        .then(setFacts, () => {})
        .then(() => setAsked(true)),
    [],
  );
  useEffect(() => {
    ask();
  }, [ask]);
  return { facts, asked, ask };
}

export default function AboutPage() {
  const { facts, asked, ask } = useDiagnostics();
  const known = useAppInfo();
  // The fetched facts win over the app info as soon as they are there. The note about running from
  // source waits for them, so that it isn't shown on the strength of app info that may not be
  // filled in yet.
  const app = facts?.app ?? known;
  return (
    <div className="panel-columns about">
      <div>
        <SectionCard title="Sendaro">
          <div className="about-version">
            <b>{app.version || '…'}</b>
            <span className="sd-hint">
              {facts && !app.packaged ? t('Version, running from source') : t('Version')}
            </span>
          </div>
          <AboutUpdateRow />
        </SectionCard>
        <LogRetentionCard />
      </div>
      <div>
        <SectionCard title={t('Something not working?')}>
          <ol className="sd-steps">
            {FIRST_AID.map(step => (
              <li key={step}>{t(step)}</li>
            ))}
          </ol>
          <div className="sd-line">
            {LINKS.map(({ to, icon: Icon, label }) => (
              <a
                key={to}
                className="ui-btn-secondary"
                href={sitePageUrl(to)}
                target="_blank"
                rel="noopener noreferrer"
              >
                <Icon size={15} aria-hidden="true" />
                {t(label)}
              </a>
            ))}
          </div>
        </SectionCard>
        <DiagnosticsCard facts={facts} asked={asked} onRefresh={ask} />
      </div>
    </div>
  );
}
