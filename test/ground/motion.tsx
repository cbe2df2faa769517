/*
 * Lets a test change a small list and learn which elements get animated. The change is rendered
 * synchronously, then the document's running animations are read and turned into a record from
 * element to animated properties.
 */
import { useState } from 'react';
import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import { SmoothSlot } from '../../src/components/motion/index.ts';

const START = { rows: ['one', 'two', 'three'], label: 'Connecting', clock: '12:04' };

declare global {
  interface Window {
    /** Changes the page and tells which elements move, and how. */
    change(part: Partial<typeof START>): Promise<Record<string, string>>;
  }
}

function Rows() {
  const [state, setState] = useState(START);
  // Assigned again on each render, so that it merges into the current state and not the first one.
  window.change = async part => {
    flushSync(() => setState({ ...state, ...part }));
    // Gives animations that are started in a microtask the chance to exist before they are read.
    await Promise.resolve();
    const moving = document.getAnimations().map(({ effect }) => {
      const { target } = effect as KeyframeEffect;
      const properties = Object.keys((effect as KeyframeEffect).getKeyframes()[0]!);
      const name = (target as HTMLElement).id || target!.textContent;
      // An element goes by its id or else its text. The first keyframe's keys, less timing ones
      // such as computedOffset, are sorted and joined: opacity and height become "height opacity".
      return [
        (target as HTMLElement).dataset.ghost === '' ? `ghost of ${name}` : name,
        properties
          .filter(name => !/offset|easing|composite/i.test(name))
          .sort()
          .join(' '),
      ];
    });
    return Object.fromEntries(moving);
  };
  return (
    <SmoothSlot className="box">
      {state.rows.map(row => (
        <div key={row} style={{ height: 40 }}>
          {row}
        </div>
      ))}
      <div>{state.label}</div>
      <div>{state.clock}</div>
    </SmoothSlot>
  );
}

createRoot(document.getElementById('root')!).render(<Rows />);
