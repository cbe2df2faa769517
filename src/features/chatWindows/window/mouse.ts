interface Deps {
  /** How the window was opened. */
  startsPinned: boolean;
  tell: (interactive: boolean) => Promise<unknown>;
  draw: (isPinned: boolean) => void;
}

/**
 * Whether the VR window takes clicks or lets them through to the game. One request at a time: a late "true" would have
 * it catch every click.
 */
export function createMouse({ startsPinned, tell, draw }: Deps) {
  let isPinned = startsPinned;
  let isOverControls = false;
  let told = startsPinned;
  let isTelling = false;

  async function follow() {
    if (isTelling) return;
    isTelling = true;
    while (told !== (isPinned || isOverControls)) {
      told = !told;
      await tell(told);
    }
    isTelling = false;
  }

  return {
    pin(pinned: boolean) {
      isPinned = pinned;
      draw(pinned);
      void follow();
    },
    /** While the pointer is over the controls, the window takes clicks whatever was chosen. */
    hover(over: boolean) {
      isOverControls = over;
      void follow();
    },
  };
}
