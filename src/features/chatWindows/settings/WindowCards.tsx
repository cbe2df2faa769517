/*
 * Opens, closes and sizes a chat window, in VR or on the desktop, and edits its outline. The
 * section decides the routes, the texts and the smallest size. Some edits take two paths: change
 * stores the value in the settings, and a request tells the server about it, so both have to be
 * kept in step. The buttons that open and close windows are left out in remote mode, while the
 * size and outline controls stay.
 */
import { verbatim } from '#shared/msg.ts';
import { SectionCard, SwitchRow } from '../../../components/controls/index.ts';
import { Slider } from '../../../components/look/index.ts';
import { t } from '../../../i18n/index.ts';
import { isRemoteMode } from '../../../services/address.ts';
import { apiPostWithToast, postJson } from '../../../services/api.ts';
import { createResize } from './resize.ts';
import { useWindowFields, type WindowCardsProps } from './section.ts';

/**
 * Made once, outside the components, since each createResize holds its own timer. Made anew on
 * each render, a step could not cancel the one before it, and every step would be sent. Two of
 * them keep the windows apart: sizing one doesn't cancel a waiting request for the other.
 */
const resizeVr = createResize('POST /api/vr/size');
const resizeDesktop = createResize('POST /api/desktopchat/size');

/** By these names other programs find the windows. */
const VR_TITLE = verbatim('VR Chat Overlay');
const DESKTOP_TITLE = verbatim('Chat Overlay');

function Buttons({ section }: WindowCardsProps) {
  const { settings } = useWindowFields(section);
  const isVr = section === 'vrChatOverlay';
  // The short names are also the keys of the request bodies below. Opening sends the size from the
  // settings of the latest render; only the VR route gets clickThrough as well.
  const { windowWidth: width, windowHeight: height, windowClickThrough: clickThrough } = settings;
  const title = isVr ? VR_TITLE : DESKTOP_TITLE;
  const failMessage = t('Could not open the window');
  return (
    <div className="sd-line">
      <button
        type="button"
        className="ui-btn"
        title={
          isVr
            ? t('Open the "{title}" desktop window. Captures by window title.', { title })
            : t('Open the "{title}" desktop window.', { title })
        }
        onClick={() =>
          isVr
            ? apiPostWithToast('POST /api/vr/open', { body: { clickThrough, width, height }, failMessage })
            : apiPostWithToast('POST /api/desktopchat/open', { body: { width, height }, failMessage })
        }
      >
        {isVr ? t('Open chat window') : t('Open desktop chat window')}
      </button>
      <button
        type="button"
        className="ui-btn-secondary"
        title={t('Close the {title} window.', { title })}
        onClick={() =>
          apiPostWithToast(isVr ? 'POST /api/vr/close' : 'POST /api/desktopchat/close', {
            failMessage: t('Could not close the window'),
          })
        }
      >
        {t('Close')}
      </button>
      {isVr && (
        <button
          type="button"
          className="ui-btn-secondary"
          title={t(
            'Transparent, always-on-top dashboard designed to sit inside a VR overlay: stream status, quick commands, module toggles, watchers, test actions.',
          )}
          onClick={() =>
            apiPostWithToast('POST /api/vrdashboard/open', {
              failMessage: t('Could not open the dashboard window'),
            })
          }
        >
          {t('Open VR dashboard')}
        </button>
      )}
    </div>
  );
}

function Size({ section }: WindowCardsProps) {
  const { settings, change } = useWindowFields(section);
  // The request needs both sides, so a slider changes one and takes the other from here: at 400 by
  // 600, moving the width to 410 sends 410 by 600.
  const size = { width: settings.windowWidth, height: settings.windowHeight };
  /** An open window follows each step of the slider. */
  function resize(next: typeof size) {
    // The setting changes at once, at each step, so the slider keeps up with the hand. The request
    // waits until the slider has rested for 80 ms: steps to 410, 420 and 430 in quick succession
    // send only 430.
    change({ windowWidth: next.width, windowHeight: next.height });
    (section === 'vrChatOverlay' ? resizeVr : resizeDesktop)(next);
  }
  // Both sliders share this range, so the smallest width is also the smallest height: 240 px in
  // VR, 280 px on the desktop.
  const range = { min: section === 'vrChatOverlay' ? 240 : 280, max: 1920, step: 10, suffix: 'px' };
  return (
    <>
      <Slider
        {...range}
        label={t('Width')}
        value={size.width}
        onChange={width => resize({ ...size, width })}
      />
      <Slider
        {...range}
        label={t('Height')}
        value={size.height}
        onChange={height => resize({ ...size, height })}
      />
    </>
  );
}

/** Opens the window, and says how large it is. */
export function WindowCards({ section }: WindowCardsProps) {
  const { settings, change, toggle, color } = useWindowFields(section);
  const isVr = section === 'vrChatOverlay';
  // Read here too, because the click-through switch sends the size along with its own value.
  const { windowWidth: width, windowHeight: height } = settings;
  return (
    <SectionCard
      title={isVr ? t('Chat window') : t('Desktop window')}
      hintInline={
        isVr
          ? t(
              "A see-through window that stays on top of your game, so you can read chat without switching windows. VR apps can capture it too (it's titled {title}).",
              { title: VR_TITLE },
            )
          : t('Resizable window titled {title} for flat-screen use.', { title: DESKTOP_TITLE })
      }
    >
      {!isRemoteMode && <Buttons section={section} />}
      <p className="sd-hint">
        {t('This window takes no answers. To answer viewers, press “{button}” on the page “{page}”.', {
          button: t('Expand chat'),
          page: t('Home'),
        })}
      </p>
      {isVr && (
        <SwitchRow
          label={t('Click-through')}
          hint={t(
            'When on, mouse events pass through the overlay so games still get input. Turn off to interact with the in-overlay gear button.',
          )}
          checked={settings.windowClickThrough}
          onChange={clickThrough => {
            change({ windowClickThrough: clickThrough });
            // Takes the new value from the argument: settings belongs to the render in which the
            // switch was drawn and still holds the old one, even after the change above.
            postJson('POST /api/vr/open', { body: { clickThrough, width, height } });
          }}
        />
      )}
      <Size section={section} />
      {toggle(
        'showWindowOutline',
        t('Window outline'),
        t(
          "Draws a thin border tracing the edges of the (otherwise invisible) transparent window so you can see exactly where the capture frame sits while sizing it. It's part of the overlay, so it shows in capture too: turn it off once you're positioned.",
        ),
      )}
      {settings.showWindowOutline && color('windowOutlineColor', t('Outline color'))}
    </SectionCard>
  );
}
