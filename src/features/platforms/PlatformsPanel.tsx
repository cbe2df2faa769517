/*
 * Draws the button that opens the platforms dialog and keeps the state of that dialog and of the
 * one with more platforms. Clicks and two page events end in `show` or `showMore`, and each of
 * these closes the other's dialog, so at most one of the two is open. The dialogs' code is loaded
 * on first use, and the dialogs stay mounted afterwards. They report back through setters passed
 * as props, so the view, the picked service and the platform being added live here.
 */
import './button.css';
import { Plug } from 'lucide-react';
import { Suspense, useEffect, useState } from 'react';
import type { PlatformId } from '#shared/platforms/ids.ts';
import { isPresetId } from '#shared/relay/presets.ts';
import { isTipService, type TipService } from '#shared/tipServices.ts';
import { t } from '../../i18n/index.ts';
import { onDemand } from '../../services/onDemand.ts';
import { listen } from '../../services/pageEvents.ts';
import { usePlatformsPanel } from './panel.ts';
import { needingLogin, PANEL_PLATFORMS } from './standing.ts';

const loadDialog = onDemand('platforms', () => import('./PlatformsDialog.tsx'));
const loadMore = onDemand('more platforms', () => import('./more/MorePlatformsDialog.tsx'));

/** The list, what sends the stream, or one platform: some are only streamed to. */
export type View = 'list' | 'stream' | PlatformId | (string & {});

/**
 * "list" is not accepted, which does no harm because the caller falls back to it. `Object.hasOwn`
 * keeps inherited names such as "toString" from passing as a platform.
 */
const isView = (name: string | undefined): name is View =>
  name !== undefined && (name === 'stream' || Object.hasOwn(PANEL_PLATFORMS, name) || isPresetId(name));

/** The button that leads to every platform's setup, and says when one needs the streamer. */
export function PlatformsPanel() {
  const [open, setOpen] = useState(false);
  const [view, setView] = useState<View>('list');
  const [isMoreOpen, setMoreOpen] = useState(false);
  const [service, setService] = useState<TipService | null>(null);
  const [adding, setAdding] = useState<string | null>(null);
  /** Each is fetched when it opens for the first time, and stays for its closing. */
  const [wanted, setWanted] = useState({ dialog: false, more: false });
  // Clears `adding` too, or the add dialog would come up again the next time this one opens.
  // `view` is left alone, so the content doesn't change while the dialog is closing.
  function close() {
    setOpen(false);
    setAdding(null);
  }
  const panel = usePlatformsPanel(open, close);

  // Leaves `adding` as it is, because the add-platform listener sets it just before calling this.
  function show(next: View) {
    setView(next);
    setWanted(old => ({ ...old, dialog: true }));
    setMoreOpen(false);
    setOpen(true);
  }
  /** A tip service, or all that there is. */
  function showMore(next: TipService | null = null) {
    // Runs first so that the platforms dialog and any half-finished adding are gone before the
    // other dialog opens.
    close();
    setService(next);
    setWanted(old => ({ ...old, more: true }));
    setMoreOpen(true);
  }
  // There is no dependency list, so the listener is replaced after each render and its handler
  // works with the current state. What `listen` returns serves as the effect's cleanup.
  useEffect(() =>
    listen('sendaro:open-connections', detail => {
      const platform = detail?.platform;
      // The order matters: "more" and the tip services lead to the other dialog, and only then is
      // the name tried as a view. A missing or unknown name ends at the list.
      if (platform === 'more') showMore();
      else if (isTipService(platform)) showMore(platform);
      else show(isView(platform) ? platform : 'list');
    }),
  );
  useEffect(() =>
    listen('sendaro:add-platform', detail => {
      // Without a platform in the event this is "", which lets the streamer choose any.
      setAdding(detail?.platform ?? '');
      // An open dialog keeps its view: on "stream" it stays on "stream" under the add dialog. A
      // closed one starts at the list, not at the view it was last left on.
      show(open ? view : 'list');
    }),
  );

  // The id of a platform that needs a login, if there is one. It changes the button's look and
  // words, and a click then opens that platform's own view instead of the list.
  const ill = needingLogin(panel.facts);
  const platform = ill && t(PANEL_PLATFORMS[ill]);
  // Until a dialog is wanted, its loader isn't called and nothing is drawn for it. `wanted` is
  // never set back to false, so a closed dialog stays mounted and can play its closing.
  const Dialog = wanted.dialog && loadDialog();
  const More = wanted.more && loadMore();
  return (
    <>
      <button
        type="button"
        className={ill ? 'ui-topbtn bar-attention' : 'ui-topbtn'}
        title={
          ill
            ? t('A platform needs a new login. Open Platforms.')
            : t('Your platforms: chat, alerts and stream keys')
        }
        aria-label={ill && t('Platforms: {platform} needs a new login', { platform })}
        aria-haspopup="dialog"
        aria-expanded={open}
        onClick={() => (open ? close() : show(ill ?? 'list'))}
      >
        <Plug size={14} aria-hidden="true" />
        <span className="platforms-label">
          {ill ? t('{platform} needs a new login', { platform }) : t('Platforms')}
        </span>
      </button>
      <Suspense>
        {Dialog && (
          <Dialog
            open={open}
            onClose={close}
            view={view}
            onView={setView}
            onMore={() => showMore()}
            panel={panel}
            adding={adding}
            onAdd={setAdding}
          />
        )}
        {More && (
          <More open={isMoreOpen} onClose={() => setMoreOpen(false)} picked={service} onPick={setService} />
        )}
      </Suspense>
    </>
  );
}
