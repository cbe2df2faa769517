/*
 * Draws one alert from its event and its look, and keeps no state of its own between alerts. The
 * templates become the title and the message lines, `colorsOf` settles the colours and `styleOf`
 * turns them into the card's inline style and CSS variables. The value is drawn last, and only if
 * `isNews` doesn't find it in the message.
 */
import '../../../overlay/narrow.css';
import './alertCard.css';
import type { CSSProperties } from 'react';
import type { AlertLook } from '#shared/alertRules.ts';
import { valueWords } from '#shared/amountWords.ts';
import { isTipService } from '#shared/platforms/list.ts';
import { eventSourceLabel } from '#shared/tipServices.ts';
import { edgeFor, hexToRgba } from '../../../components/controls/colors.ts';
import { pageWords } from '../../../i18n/index.ts';
import { useCjkLanguage } from '../../../overlay/cjk.ts';
import { fontStack } from '../../../overlay/fonts.ts';
import { useFitted } from '../../../overlay/useFitted.ts';
import { ownFileAddress } from '../../../services/fileAddresses.ts';
import { platformDescriptor } from '../../../theme/platforms.ts';
import { FreshPicture } from '../FreshPicture.tsx';
import { AlertVideo } from './AlertVideo.tsx';
import type { Card } from './oneAtATime.ts';
import { PixelHeart } from './PixelHeart.tsx';
import { hasMark, renderTemplate } from './words.ts';

/**
 * A size of 0 or none at all becomes 140. The picture and the `--art` variable both ask here, so
 * that they agree.
 */
const sizeOf = ({ illustrationSize }: AlertLook) => illustrationSize || 140;

/**
 * A mode counts only together with its address: "video" or "custom" with an empty one falls
 * through to the heart, as does an unknown mode.
 */
function Illustration({ look }: { look: AlertLook }) {
  const { illustrationMode: mode, illustrationUrl, illustrationVideoUrl } = look;
  const size = sizeOf(look);
  if (mode === 'video' && illustrationVideoUrl)
    return (
      <AlertVideo url={illustrationVideoUrl} size={size} audio={look.videoAudio} volume={look.videoVolume} />
    );
  if (mode === 'custom' && illustrationUrl)
    return <FreshPicture className="alert-picture" src={ownFileAddress(illustrationUrl)} />;
  return <PixelHeart size={size} color={look.pixelHeartColor} edge={look.pixelHeartShadowColor} />;
}

/**
 * The label stands in any case. The logo is left out for tip services and where the descriptor has
 * none, and its `alt` is empty because the label beside it says the same.
 */
function PlatformChip({ event }: Pick<Card, 'event'>) {
  const { logo } = platformDescriptor(event.platform);
  return (
    // In capitals, a Turkish page would make it "TWİTCH".
    <span className="alert-platform" lang="en">
      {logo && !isTipService(event.platform) && <img src={logo} alt="" width={14} height={14} />}
      {eventSourceLabel(event)}
    </span>
  );
}

/**
 * Drops a leading "1x", a final "x", and all spaces, dots and commas, so that "1x Rose" becomes
 * "Rose", "1,234 viewers" becomes "1234viewers" and "5x" becomes "5".
 */
const lettersOf = (text: string) => text.replace(/^1x( |$)|[\s.,]|x$/gi, '');
/**
 * `match` answers null where there are no digits; the empty list lets callers go on without a
 * check.
 */
const numbersIn = (text: string): readonly string[] => text.match(/\d+/g) ?? [];

/**
 * What the message says already isn't repeated: "1x Rose" stands in "sent Rose", and "1,234 viewers" in "1234 of them".
 * Many languages bend the word after the number.
 */
function isNews(value: string, message: string) {
  // Both sides are stripped alike, or a thousands separator in only one of them would hide that
  // they are equal.
  const [said, letters] = [lettersOf(message), lettersOf(value)];
  const [number] = numbersIn(letters);
  // With a number in the value, only its first number counts, compared whole: "1234viewers" is
  // found in "1234ofthem", but a 5 isn't found in "50". Without one, the letters are sought
  // anywhere, capitals and all: "Rose" in "sentRose". An empty value is no news, so no empty box
  // is drawn.
  return value !== '' && !(number ? numbersIn(said).includes(number) : said.includes(letters));
}

/**
 * Each colour falls back on the one before it: glow on border, border on accent, accent on
 * platform. With only `borderColor` set, the glow takes it too. `usePlatformAccent` overrules all
 * three, whatever else is set.
 */
function colorsOf({ event, look }: Card) {
  // An event without a mark skips its platform's colour and takes the accent; the fixed colour
  // stands in when that is empty too, so hexToRgba gets a colour in any case.
  const platform =
    (hasMark(event) && platformDescriptor(event.platform).color) || look.accentColor || '#53fc18';
  const accent = look.usePlatformAccent ? platform : look.accentColor || platform;
  const border = look.usePlatformAccent ? accent : look.borderColor || accent;
  const glow = look.usePlatformAccent ? accent : look.glowColor || border;
  return { platform, accent, border, glow };
}

/**
 * The keys that begin with two dashes are CSS variables, for style rules to read; the others style
 * the card directly.
 */
function styleOf(card: Card): CSSProperties {
  const { look } = card;
  const { platform, accent, border, glow } = colorsOf(card);
  // The first shadow in the list is painted on top, so the glow added later lies beneath it.
  const shadows = [`0 18px 60px ${hexToRgba('#000000', look.shadowOpacity)}`];
  // The sky of the card takes on the platform's colour. A card without a ground has no sky.
  const sky = hexToRgba(accent, 0.26 * look.backgroundOpacity);
  if (look.glowEnabled) shadows.push(`0 0 ${look.glowBlur}px ${hexToRgba(glow, look.glowOpacity)}`);
  return {
    '--platform': platform,
    '--accent-color': accent,
    '--gap': `${look.gap}px`,
    '--art': `${sizeOf(look)}px`,
    '--hard-shadow': look.shadowColor,
    '--edge': edgeFor(look.messageColor || '#ffffff'),
    width: look.width,
    padding: `${look.paddingY}px ${look.paddingX}px`,
    border: `${look.borderWidth}px solid ${border}`,
    borderRadius: look.borderRadius,
    background: `linear-gradient(${sky}, transparent 75%), ${hexToRgba(look.backgroundColor, look.backgroundOpacity)}`,
    boxShadow: shadows.join(),
    fontFamily: fontStack(look.fontFamily),
    textAlign: look.align as CSSProperties['textAlign'],
  };
}

/** One alert, as viewers see it. */
export function AlertCard({ card }: { card: Card }) {
  const { event, look, isExiting } = card;
  // The title isn't split into lines as the message is: it is one text, which `useFitted` also
  // gets.
  const title = renderTemplate(look.titleTemplate, event);
  // The streamer's own lines: a viewer's would make the card as high as the screen.
  const lines = look.messageTemplate.split('\n').map(line => renderTemplate(line, event).trim());
  // Joined only for the comparison in `isNews` and for the choice of language. On screen each line
  // stays a paragraph of its own, and one that comes out empty is left out.
  const message = lines.join(' ');
  const value = valueWords(event, pageWords);
  const lang = useCjkLanguage(`${title} ${message}`);
  const fitted = useFitted<HTMLDivElement>(title, {
    size: look.titleSize,
    family: look.fontFamily,
    weight: look.fontWeight,
  });
  return (
    <div
      className="alert-card"
      lang={lang}
      data-layout={look.layout}
      data-align={look.align}
      data-enter={look.enterAnimation}
      data-exiting={isExiting || undefined}
      style={styleOf(card)}
    >
      <Illustration look={look} />
      <div className={look.textShadow ? 'alert-words over-game' : 'alert-words'}>
        {look.showPlatformIcon && hasMark(event) && <PlatformChip event={event} />}
        <div
          ref={fitted.ref}
          className="alert-title fitted"
          dir="auto"
          style={{
            ...fitted.size,
            color: look.titleColor || undefined,
            fontWeight: look.fontWeight,
            // Shrinks with the letters.
            letterSpacing: `${look.titleLetterSpacing / look.titleSize}em`,
          }}
        >
          {title}
        </div>
        <div
          className="alert-message amount"
          style={{
            color: look.messageColor || '#ffffff',
            fontSize: look.messageSize,
            letterSpacing: look.messageLetterSpacing,
          }}
        >
          {lines.map(
            (words, index) =>
              words && (
                <p key={index} dir="auto">
                  {words}
                </p>
              ),
          )}
        </div>
        {look.showValue && isNews(value, message) && <div className="alert-value amount">{value}</div>}
      </div>
    </div>
  );
}
