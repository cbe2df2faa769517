/*
 * Reports whether OBS can be reached and, if so, whether the app's own pages are loaded in it.
 * What OBS told about its contents decides the path: with it, checkSources goes through the
 * browser sources; without it, checkLink names at most one reason for the lack of contact. Sources
 * and loaded pages are matched by kind, not by name. Whichever path ran, pages open outside OBS
 * are listed at the end.
 */
import { OVERLAYS_STAY_HERE } from '#shared/otherPc.ts';
import type { Translate, TranslateCount } from '#shared/platforms/capabilities.ts';
import { SPEECH_SERVICES, ttsEngineOf } from '#shared/speechCatalog.ts';
import { inARow } from '#shared/written.ts';
import type { ObsWs } from '../../../connectors/obsWs/index.ts';
import type { Add } from '../check.ts';
import { openPage } from '../check.ts';
import type { Facts } from '../facts/index.ts';
import { kindLabel } from '../facts/ownSources.ts';
import { isSpeechUsed, playsInObs } from './speechEngines.ts';

export interface OverlaysDeps {
  obs: Pick<ObsWs, 'failureKind' | 'failureReason'>;
  t: Translate;
  tp: TranslateCount;
}

/**
 * Fills the advice texts when the settings hold no port.
 */
const SERVER_PORT = 4455;

/** Whether OBS can be asked, and whether it shows our pages. */
export function checkOverlays({ obs: link, t, tp }: OverlaysDeps, facts: Facts, add: Add) {
  const { settings, obs, pages } = facts;
  const openObs = { action: 'openObs', label: t('Open OBS') } as const;
  const openLink = openPage('obsLink', t);
  const openSource = (kind: string) => openPage('sources', t, kindLabel(kind));

  function checkLink() {
    // Someone who doesn't use OBS and has no connection to it gets no result about the link at
    // all.
    if (obs.isUnused && !obs.isConnected) return;
    // Only a definite false counts as closed. When it isn't known whether OBS is running, the
    // later branches word their advice for both cases.
    if (obs.isOpen === false) {
      const detail = t("Your overlays and TTS audio are checked once it's open.");
      return add('fail', t("OBS isn't open"), { detail, fix: openObs, id: 'obs' });
    }
    if (!settings.actions.obs.enabled) {
      const detail = t(
        'Turn on the OBS link (Tools → Actions → OBS) so this check can look at your overlays and OBS actions can run.',
      );
      return add('warn', t("Sendaro can't see inside OBS"), { detail, fix: openLink, id: 'obslink' });
    }
    const port = settings.actions.obs.port || SERVER_PORT;
    // A failure kind means that the cause is known, so both "can't reach" branches are passed over
    // for the specific advice at the end.
    const kind = link.failureKind();
    if (obs.elsewhere && !kind) {
      const detail =
        link.failureReason() ??
        t('Your OBS is on another PC. Open it there, and Sendaro connects by itself.');
      return add('fail', t("Can't reach OBS at {address}", { address: obs.elsewhere }), {
        detail,
        id: 'obsws',
      });
    }
    // A false isOpen has already returned, so here it is unknown whether OBS runs, and the advice
    // covers a closed OBS as well as a disabled server.
    if (!obs.isOpen && !kind) {
      const detail = t(
        'Open OBS and run the check again. If OBS is already open: in OBS, Tools → WebSocket Server Settings, tick "Enable WebSocket server" and check the port is {port}.',
        { port },
      );
      return add('fail', t("OBS isn't open, or Sendaro can't reach it"), {
        detail,
        fix: openObs,
        id: 'obsws',
      });
    }
    // Keyed by failure kind and indexed with it below, so a new kind needs an entry here.
    const advice = {
      password: t(
        'OBS asked for a password. In OBS: Tools → WebSocket Server Settings → Show Connect Info, then copy the password into Tools → Actions → OBS.',
      ),
      address: link.failureReason() ?? '',
    };
    const detail = kind
      ? advice[kind]
      : t(
          'In OBS: Tools → WebSocket Server Settings, tick "Enable WebSocket server" and check the port is {port}. Then run the check again.',
          { port },
        );
    add('fail', t("Sendaro can't talk to OBS"), { detail, fix: openLink, id: 'obsws' });
  }

  function checkSources({ scenes, browserSources }: NonNullable<typeof obs.has>) {
    // tp chooses the wording by the number of sources alone, so one scene needs its own pair of
    // texts. One scene with three sources reads "1 scene, 3 browser sources".
    const counts = { scenes: scenes.length, sources: browserSources.length };
    const detail =
      counts.scenes === 1
        ? tp(counts.sources, '1 scene, 1 browser source', '1 scene, {sources} browser sources', counts)
        : tp(
            counts.sources,
            '{scenes} scenes, 1 browser source',
            '{scenes} scenes, {sources} browser sources',
            counts,
          );
    add('pass', t('OBS connected'), { detail });
    const engine = ttsEngineOf(settings);
    // Speech concerns OBS only if it is in use and its engine plays through a page there; other
    // engines need no "TTS audio" source.
    const isSpeechInObs = isSpeechUsed(facts) && playsInObs(engine);
    // With OBS on another PC the overlays can't show there, so the source checks are skipped. It
    // is info as a rule, but a failure when speech needs a "TTS audio" page and none is open
    // anywhere.
    if (obs.elsewhere) {
      const isSilent = isSpeechInObs && !pages.some(({ kind }) => kind === 'ttsaudio');
      return add(isSilent ? 'fail' : 'info', t("Overlays don't show in your OBS"), {
        detail: t(OVERLAYS_STAY_HERE),
        id: 'obselsewhere',
      });
    }
    for (const { name, kind } of obs.misled) {
      const detail = t(
        "This source's link doesn't match this Sendaro. Open OBS Sources, copy the link again and paste it into this source in OBS.",
      );
      add('fail', t('"{name}" points at the wrong address', { name }), { detail, fix: openSource(kind) });
    }
    // Only pages running inside OBS count here, so the same overlay open in a browser doesn't make
    // its OBS source pass.
    const loaded = new Set(pages.filter(page => page.obs).map(({ kind }) => kind));
    for (const { name, kind } of obs.ownSources) {
      const words = { kind: t(kindLabel(kind)) };
      if (loaded.has(kind)) {
        add('pass', t('{kind} loaded', words), { detail: t('OBS source "{name}"', { name }) });
        continue;
      }
      const detail = t(
        'OBS source "{name}" isn\'t reacting. Click Refresh source. If it keeps happening, open that source\'s properties in OBS and turn off "Shutdown source when not visible".',
        { name },
      );
      const fix = { action: 'obsRefresh', source: name, label: t('Refresh source') } as const;
      add('warn', t("{kind} isn't responding", words), { detail, fix });
    }

    // Sources with a wrong address count as present. They have had their own failure above, and
    // advice to add them again would lead to duplicates.
    const shows = (kind: string) => [...obs.ownSources, ...obs.misled].some(source => source.kind === kind);
    if (!shows('chat')) {
      const detail = t(
        "Add the chat overlay to OBS: every platform's messages in one box, so viewers see each other.",
      );
      add('tip', t('Show chat from all your platforms on stream'), {
        detail,
        fix: openPage('chatOverlay', t, kindLabel('chat')),
      });
    }
    // A failure, unlike the chat tip above, because viewers would miss speech that is already in
    // use.
    if (isSpeechInObs && !shows('ttsaudio')) {
      const detail = t('{engine} plays through it. Add it from OBS Sources so viewers hear text to speech.', {
        engine: t(SPEECH_SERVICES[engine]),
      });
      add('fail', t('"TTS audio" isn\'t in OBS'), { detail, fix: openSource('ttsaudio'), id: 'ttssink' });
    }
  }

  // Missing contents are what send the check to the link, whatever the reason for them.
  if (obs.has) checkSources(obs.has);
  else checkLink();

  // The set names a kind once, however many windows show it. A kind can be listed here and also
  // have passed as loaded in OBS.
  const elsewhere = new Set(pages.filter(page => !page.obs && page.kind !== 'app').map(({ kind }) => kind));
  if (elsewhere.size === 0) return;
  const value = inARow([...elsewhere].map(kind => t(kindLabel(kind))));
  add('info', t('Also loaded outside OBS: {value}', { value }));
}
