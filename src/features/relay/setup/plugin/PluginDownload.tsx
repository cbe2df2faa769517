/*
 * Offers the plugin's installer as a link and, except on a Mac, opens a dialog with the steps that
 * follow. One click does both: the browser follows the link in a new tab while the handler tells
 * the parent and opens the dialog. The parent holds whether it was downloaded. Version, size and
 * source come from the manifest, and each is simply left out while that is null.
 */
import { Check, Download } from 'lucide-react';
import { useId, useState } from 'react';
import { Modal } from '../../../../components/layers/index.ts';
import { BoldText, ExternalLink, fillSlots } from '../../../../components/widgets/index.ts';
import { formatNumber, t } from '../../../../i18n/index.ts';
import { isMac } from '../../../../services/system.ts';
import { NumberedSteps } from '../frame/index.ts';
import { PLUGIN_DOWNLOAD, type PluginManifest } from './manifest.ts';

/**
 * Named in the steps when the manifest is null or has an empty file name.
 */
const FILE = 'Sendaro-OBS-Setup.exe';
/**
 * The marks are for BoldText, which the finished sentence goes through. They come in with the
 * slot's value, so the translated sentences need none around their slots.
 */
const bold = (name: string) => `**${name}**`;

/** Never "0.0 MB"; "" where it isn't known. */
function sizeText(bytes: number) {
  // The caller passes 0 when there is no manifest. The empty text is filtered out of the facts
  // later, so no separator is left dangling.
  if (bytes <= 0) return '';
  // Rounds to one decimal: 5,400,000 bytes are about 5.15 MB, 51.5 tenths before rounding, and
  // become 5.1. 20,000 bytes would round to 0 and are lifted to 0.1.
  const megabytes = Math.max(0.1, Math.round((bytes / 1024 / 1024) * 10) / 10);
  return `${formatNumber(megabytes, { minimumFractionDigits: 1 })} MB`;
}

interface DialogProps {
  open: boolean;
  onClose: () => void;
  info: PluginManifest | null;
}

/** What comes after the download, on Windows. */
function PluginDownloadDialog({ open, onClose, info }: DialogProps) {
  const heading = useId();
  // Builds one row of the steps. The title doubles as the key, so the titles have to differ.
  const step = (title: string, text: string) => (
    <div key={title} className="sd-list">
      <b>{title}</b>
      <p className="sd-hint">
        <BoldText>{text}</BoldText>
      </p>
    </div>
  );
  return (
    <Modal open={open} onClose={onClose} labelledBy={heading} width={520}>
      <div className="sd-stack guide-dialog">
        <h2 id={heading}>{t('Your download is starting')}</h2>
        <p>
          {fillSlots(t('Nothing happened? {again}'), {
            again: <ExternalLink href={PLUGIN_DOWNLOAD}>{t('Download it again')}</ExternalLink>,
          })}
        </p>
        <NumberedSteps
          rows={[
            step(
              t('Close OBS, then open the file'),
              t('Open {file} from your downloads. If your browser asks whether to keep it, choose {keep}.', {
                file: bold(info?.file || FILE),
                keep: bold(t('Keep [browser]')),
              }),
            ),
            step(
              t('If Windows stops it'),
              t(
                "Windows may say {warning}: Sendaro is new, so Windows doesn't know it yet. Click {more}, then {run}.",
                {
                  warning: bold(t('Windows protected your PC')),
                  more: bold(t('More info [windows]')),
                  run: bold(t('Run anyway')),
                },
              ),
            ),
            step(
              t('Click Install, then open OBS'),
              t('The Sendaro panel is on the right of OBS. Press {signin} there.', {
                signin: bold(t('Sign in with your browser')),
              }),
            ),
          ]}
        />
        <button type="button" className="ui-btn" onClick={onClose}>
          {t('Got it')}
        </button>
      </div>
    </Modal>
  );
}

interface PluginDownloadButtonProps {
  info: PluginManifest | null;
  /**
   * Gives the link its quieter look and puts the word on where the file went in place of the
   * facts.
   */
  downloaded: boolean;
  onClick: () => void;
}

export function PluginDownloadButton({ info, downloaded, onClick }: PluginDownloadButtonProps) {
  // Separate from `downloaded`: closing the dialog takes nothing back, and another click on the
  // link opens it again.
  const [isTold, setTold] = useState(false);
  // Missing facts are falsy and get filtered before joining. With no manifest, only the system
  // requirement remains.
  const facts = [
    info?.version && t('Version {version}', { version: info.version }),
    sizeText(info?.bytes ?? 0),
    isMac ? t('Mac (beta), OBS 31.1 or newer') : t('Windows, OBS 31.1 or newer'),
  ];
  return (
    <div className="guide-download">
      <a
        className={downloaded ? 'ui-btn-secondary ui-btn-sm' : 'ui-btn'}
        href={PLUGIN_DOWNLOAD}
        // The streamer's browser keeps what it downloads where they look for it.
        target="_blank"
        rel="noopener noreferrer"
        onClick={() => {
          // The default isn't prevented, so the link still opens after this.
          onClick();
          // The dialog tells of Windows' own warnings, which would mislead on a Mac. There the
          // install step shows its own instructions once it hears of the click.
          if (!isMac) setTold(true);
        }}
      >
        {downloaded ? <Check size={14} aria-hidden="true" /> : <Download size={16} aria-hidden="true" />}
        {downloaded ? t('Downloaded · Download again') : t('Download Sendaro for OBS')}
      </a>
      <p className="sd-hint">
        {downloaded ? t('Saved to your Downloads folder') : facts.filter(Boolean).join(' · ')}
        {!downloaded && info?.source.startsWith('https://github.com/') && (
          <>
            {' · '}
            <ExternalLink href={info.source}>{t('Source [code]')}</ExternalLink>
          </>
        )}
      </p>
      <PluginDownloadDialog open={isTold} onClose={() => setTold(false)} info={info} />
    </div>
  );
}
