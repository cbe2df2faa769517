/*
 * Picks the words of the update card from its step: title, body and button label, plus the
 * question asked before an update starts. Nothing here keeps state or calls the server; the
 * functions turn what they are given into translated text. Several conditions can hold at once and
 * the first match wins, so the order of the checks matters.
 */
import type { UpdatesSnapshot } from '#shared/contract/updates.ts';
import { t } from '../../i18n/index.ts';
import type { UpdateStep } from './updateState.ts';

export function titleOf(step: UpdateStep, held: boolean) {
  // A held rule outweighs the plain title: 'ready' reads 'Update needed' instead of 'Update
  // ready'. Downloading, installing and the failures keep their own, because those tell what is
  // happening now.
  if (held && ['available', 'ready', 'needed'].includes(step)) return t('Update needed');
  return {
    needed: t('Update needed'),
    available: t('Update available'),
    downloading: t('Updating'),
    ready: t('Update ready'),
    installing: t('Restarting to update…'),
    installFailed: t("Update didn't start"),
    failed: t("Update didn't download"),
  }[step];
}

function availableText({ app: { version, manual, opened }, live }: UpdatesSnapshot) {
  // Comes before the plain manual case, which would ask for another click on Download.
  if (manual && opened) {
    return t(
      'Downloading Sendaro {version} in your browser. Open it, drag Sendaro into Applications and choose Replace.',
      { version },
    );
  }
  if (manual) {
    return t('Sendaro {version} is out. Click Download, then drag the new Sendaro into Applications.', {
      version,
    });
  }
  return live
    ? t('Sendaro {version} is out. It downloads after your stream.', { version })
    : t('Sendaro {version} is out. It downloads by itself.', { version });
}

/**
 * Names no version, because the 'needed' step also covers a snapshot whose version is still empty.
 */
function neededText({ store, opened, status }: UpdatesSnapshot['app']) {
  if (store && opened) {
    return t(
      "In the Microsoft Store, press Update. If there's no Update button yet, Microsoft is still checking the new version: try again later.",
    );
  }
  if (store) return t('Sendaro updates through the Microsoft Store.');
  return status === 'checking'
    ? t('Looking for the new version…')
    : t('No new version found yet. Check again in a moment.');
}

/**
 * A new UpdateStep needs a case here, or the card's text comes out undefined.
 */
export function bodyOf(step: UpdateStep, updates: UpdatesSnapshot, installError: string) {
  const { app, live } = updates;
  const { version } = app;
  switch (step) {
    case 'needed':
      return neededText(app);
    case 'available':
      return availableText(updates);
    case 'downloading':
      // Only a live stream without liveOk puts the install off until the app closes; off air, or
      // live with liveOk, the text announces a restart right after the download.
      return live && !app.liveOk
        ? t(
            "Sendaro {version} is downloading. You're live, so it installs when you close the app after your stream.",
            { version },
          )
        : t('Sendaro closes and opens again when the download is done.');
    case 'ready':
      return live
        ? t('Sendaro {version} installs when you close the app after your stream.', { version })
        : t('Sendaro {version} installs when you close the app.', { version });
    case 'installing':
      return t('Sendaro closes and opens again in a few seconds.');
    case 'installFailed':
      // installError is empty when the restart just took too long, hence the general text.
      return installError || t('Sendaro is still open. Try again in a moment.');
    case 'failed':
      return t('Sendaro {version} stopped downloading. Check your internet and try again.', { version });
  }
}

export function buttonOf(step: UpdateStep, { store, manual }: UpdatesSnapshot['app'], busy: boolean) {
  if (step === 'installing') return t('Restarting…');
  if (busy) return t('Starting…');
  if (step === 'needed') return store ? t('Open Microsoft Store') : t('Check for updates');
  // Stands before the failures, so a manual update says 'Download' even after one, not 'Try
  // again'.
  if (manual) return t('Download');
  if (step === 'failed' || step === 'installFailed') return t('Try again');
  return step === 'ready' ? t('Restart now') : t('Update');
}

/** The question before the app closes. */
export function questionOf({ app: { version, status }, live, endsStream }: UpdatesSnapshot) {
  // Checked before status, so an update that is ready still gets the warning while live.
  // endsStream decides which loss is told: the stream itself, or only chat, alerts and overlays.
  if (live) {
    return {
      title: t("Update now, while you're live?"),
      body: endsStream
        ? t(
            'Viewers get your stream through Sendaro: when it closes to update, they lose it, and platforms may end it. Better update after your stream.',
          )
        : t(
            'When the download is done, Sendaro closes for a few seconds. Until it opens again, chat, alerts and your other overlays stand still. OBS keeps streaming. Or update after your stream.',
          ),
      confirmLabel: t('Update now'),
      danger: true,
    };
  }
  return {
    title: t('Update to {version}?', { version }),
    body:
      status === 'ready'
        ? t('Sendaro closes, installs the update and opens again in a few seconds.')
        : t('Sendaro downloads the update, then closes, installs it and opens again in a few seconds.'),
    confirmLabel: t('Update now'),
  };
}
