/*
 * Shows a grid of further streaming platforms and tip services, or the setup of the one service in
 * `picked`. A tip service's tile sets `picked` through `onPick` and stays in this dialog. A
 * platform's tile closes it and sends a page event that opens the platforms dialog instead. The
 * tip settings are read once in `Content` and shared by the grid and the setup views, while the
 * platforms are requested by the grid itself.
 */
import '../platforms.css';
import { ArrowLeft } from 'lucide-react';
import { useEffect, useId } from 'react';
import type { TipServicesView } from '#shared/contract/tips.ts';
import { markOf } from '#shared/platforms/marks.ts';
import {
  dialsOut,
  isTipService,
  TIP_SERVICE_IDS,
  TIP_SERVICES,
  type TipService,
  type WebhookTipService,
} from '#shared/tipServices.ts';
import { ConnectionStatePill, StatusPill, TryAgainNotice } from '../../../components/controls/index.ts';
import { CloseButton, Modal } from '../../../components/layers/index.ts';
import { PlatformMark } from '../../../components/widgets/index.ts';
import { msg, t } from '../../../i18n/index.ts';
import { apiRequest } from '../../../services/api.ts';
import { tell } from '../../../services/pageEvents.ts';
import { useAnswer } from '../../../services/useAnswer.ts';
import { TILE_GROUPS, TileGrid, type TileItem } from '../../relay/index.ts';
import { PANEL_PLATFORMS } from '../standing.ts';
import { useViewFocus } from '../useViewFocus.ts';
import { feedWords } from './feedWords.ts';
import { TipServiceSetup } from './TipServiceSetup.tsx';
import { type DonationsConfig, useDonationsConfig } from './useDonationsConfig.ts';
import { WebhookSetup } from './WebhookSetup.tsx';

/** What the service's own page says, in a word. */
function ServicePill({ id, config }: { id: TipService; config: TipServicesView }) {
  // A service that is off gets no pill. The others end at "On" unless something is still missing.
  if (!config[id].enabled) return null;
  // The two kinds of service prove themselves differently: one that dials out has a connection
  // state, and one that doesn't must have been reached once. With a token but no contact so far,
  // the latter says "No tip yet".
  if (dialsOut(id)) {
    const { state, label } = feedWords(id, config[id]);
    if (state !== 'connected') return <ConnectionStatePill state={state} label={label} />;
  } else if (!config[id].reached) {
    return <StatusPill>{config[id].tokenConfigured ? t('No tip yet') : t('No secret yet')}</StatusPill>;
  }
  return <StatusPill tone="success">{t('On')}</StatusPill>;
}

/** The tip services stand fourth, behind the places to stream to. */
const GROUPS = TILE_GROUPS.toSpliced(3, 0, { id: 'tips', title: msg('Tip services') });

/** The grid and its status are asked for when it opens: nothing here changes by itself. */
const askPlatforms = async () => {
  // Needed for the grid, so a failure here fails the whole answer and leads to the retry notice.
  const { presets } = await apiRequest('GET /api/relay/presets');
  // Only marks what is already added, so a failure is swallowed: the grid is then drawn with
  // nothing marked.
  const status = await apiRequest('GET /api/relay/status').catch(() => null);
  // Platforms in `PANEL_PLATFORMS` are dropped from the grid, as the platforms dialog has them
  // already.
  return {
    presets: presets.filter(({ id }) => !Object.hasOwn(PANEL_PLATFORMS, id)),
    added: status?.status?.destinations.map(({ platform }) => platform) ?? [],
  };
};

/**
 * Gives a tip service the shape of a platform's tile, so both kinds fit in one grid. The category
 * has to match the id of the group added to `GROUPS`.
 */
function tipTile(id: TipService, config: TipServicesView): TileItem {
  const { name } = TIP_SERVICES[id];
  return {
    id,
    label: name,
    category: 'tips',
    color: markOf(id)?.color,
    blurb: msg('Tips and alerts'),
    hint: t('Set up {name} tips', { name }),
    tag: config[id].enabled ? <ServicePill id={id} config={config} /> : undefined,
  };
}

interface GridProps {
  donations: DonationsConfig;
  onService: (id: TipService) => void;
  onPlatform: (id: string) => void;
}

function Grid({ donations: { config }, onService, onPlatform }: GridProps) {
  const { value, error, isAsking, ask } = useAnswer(askPlatforms);
  // `void` makes the effect return undefined. React would otherwise receive the promise where it
  // expects a cleanup function.
  useEffect(() => void ask(), [ask]);
  if (!value) {
    return error ? (
      <TryAgainNotice isAsking={isAsking} onRetry={ask}>
        {t("Couldn't load the platforms: {error}", { error: error.message })}
      </TryAgainNotice>
    ) : (
      <p className="sd-hint">{t('Loading platforms…')}</p>
    );
  }
  // The settings come by a separate request, so the grid doesn't wait for them: the platforms show
  // first and the tip tiles join once the settings are there.
  const tips = config ? TIP_SERVICE_IDS.map(id => tipTile(id, config)) : [];
  // Both kinds of tile share one click handler, and the id alone decides where it leads. A tip
  // service must therefore not share its id with a preset.
  return (
    <TileGrid
      items={[...value.presets, ...tips]}
      added={value.added}
      groups={GROUPS}
      onPick={({ id }) => (isTipService(id) ? onService(id) : onPlatform(id))}
    />
  );
}

interface ContentProps {
  heading: string;
  onClose: () => void;
  picked: TipService | null;
  onPick: (id: TipService | null) => void;
}

function Content({ heading, onClose, picked, onPick }: ContentProps) {
  // Held above the grid and the setup views, so going from one to the other and back keeps the
  // settings that were loaded.
  const donations = useDonationsConfig();
  const name = picked && TIP_SERVICES[picked].name;
  useViewFocus(picked ?? 'list');
  // With a service picked, `dialsOut` chooses the form. The cast to `WebhookTipService` rests on
  // that test having failed, so a third kind of service would need its own branch before it.
  return (
    <>
      <header className="platforms-head">
        {picked && (
          <button
            type="button"
            className="ui-btn-ghost ui-btn-sm"
            data-to="list"
            onClick={() => onPick(null)}
          >
            <ArrowLeft size={14} aria-hidden="true" />
            {t('Back')}
          </button>
        )}
        {picked && name && <PlatformMark platform={picked} label={name} size={28} />}
        <h2 id={heading}>{name ? t('{name} tips', { name }) : t('More platforms')}</h2>
        <CloseButton onClose={onClose} />
      </header>
      <div className="sd-stack platforms-service">
        {!picked ? (
          <>
            <p className="sd-hint">
              {t(
                "Pick a platform to send your stream there too (its chat doesn't show in the app), or a tip service to get its tips as alerts.",
              )}
            </p>
            <Grid
              donations={donations}
              onService={onPick}
              onPlatform={platform => {
                // This dialog is closed first, then the event makes `PlatformsPanel` open the
                // other one with the add dialog set to this platform.
                onClose();
                tell('sendaro:add-platform', { platform });
              }}
            />
          </>
        ) : dialsOut(picked) ? (
          <TipServiceSetup id={picked} donations={donations} />
        ) : (
          <WebhookSetup id={picked as WebhookTipService} donations={donations} />
        )}
      </div>
    </>
  );
}

interface MorePlatformsDialogProps {
  open: boolean;
  onClose: () => void;
  /** The service that is shown, or the grid. */
  picked: TipService | null;
  /**
   * Null leads back to the grid.
   */
  onPick: (id: TipService | null) => void;
}

/** More places to stream to, and the services that tips come from. */
export default function MorePlatformsDialog({ open, onClose, picked, onPick }: MorePlatformsDialogProps) {
  // Made here because both the modal's label and the heading inside `Content` need the same id.
  const heading = useId();
  return (
    <Modal open={open} onClose={onClose} labelledBy={heading} width={picked ? 600 : 920}>
      <Content heading={heading} onClose={onClose} picked={picked} onPick={onPick} />
    </Modal>
  );
}
