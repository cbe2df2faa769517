// Writes the line icons that Stream Deck keys are drawn with: the main process can't load React to draw them.
// Run it after a name was added.
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { createElement } from 'react';
import { renderToStaticMarkup } from 'react-dom/server';

const lucide = await import('lucide-react');

const NAMES = [
  ...['Radio', 'Square', 'Pause', 'Play', 'Clock', 'Activity', 'Clapperboard', 'Smartphone', 'Mic', 'MicOff'],
  ...['Eye', 'Circle', 'History', 'MessageSquareOff', 'Timer', 'Smile', 'Star', 'Heart', 'Shield'],
  ...['ShieldCheck', 'Eraser', 'Scissors', 'Bookmark', 'SkipForward', 'Speech', 'Music', 'ListMusic'],
  ...['FerrisWheel', 'ChartColumn', 'Zap', 'Lock', 'TriangleAlert', 'Power', 'Plug', 'Users', 'Layers'],
  ...[
    'Volume2',
    'VolumeX',
    'Ellipsis',
    'ChevronLeft',
    'Coffee',
    'Ban',
    'MessageSquare',
    'Hourglass',
    'Gauge',
  ],
  ...['Video', 'EyeOff', 'BellOff', 'Trophy', 'Check'],
] as const;

/** What stands inside its own element, whose size and colour the key decides. */
const shapesOf = (name: (typeof NAMES)[number]) =>
  renderToStaticMarkup(createElement(lucide[name]))
    .replace(/^<svg[^>]*>|<\/svg>$/g, '')
    .replace(/><\/\w+>/g, '/>');

const file = join(import.meta.dirname, '../desktop/features/deck/keyArt/icons.json');
writeFileSync(
  file,
  `${JSON.stringify(Object.fromEntries(NAMES.map(name => [name, shapesOf(name)])), null, 2)}\n`,
);
