const FREE = -1;

/**
 * Numbers people by the bytes of their keys, from 0 on. A text for each of millions of rows would take longer than all
 * that is counted. Two hashes of 32 bits are never the same by chance.
 */
export function createCrowd() {
  let size = 0;
  let slots = new Int32Array(1 << 12).fill(FREE);
  let hashes = new Int32Array(slots.length * 2);

  const place = (first: number) => (first ^ (first >>> 15)) & (slots.length - 1);

  function grow() {
    const [oldSlots, oldHashes] = [slots, hashes];
    slots = new Int32Array(slots.length * 4).fill(FREE);
    hashes = new Int32Array(slots.length * 2);
    oldSlots.forEach((number, slot) => {
      if (number !== FREE) put(number, oldHashes[slot * 2]!, oldHashes[slot * 2 + 1]!);
    });
  }
  function put(number: number, first: number, second: number) {
    let slot = place(first);
    while (slots[slot] !== FREE) slot = (slot + 1) & (slots.length - 1);
    slots[slot] = number;
    hashes[slot * 2] = first;
    hashes[slot * 2 + 1] = second;
  }

  return {
    numberOf(bytes: Uint8Array, from: number, to: number): number {
      let first = 17;
      let second = 31;
      for (let at = from; at < to; at++) {
        const byte = bytes[at]!;
        first = Math.imul(first ^ byte, 16777619);
        second = (Math.imul(second, 0x9e3779b1) + byte) | 0;
      }
      for (let slot = place(first); slots[slot] !== FREE; slot = (slot + 1) & (slots.length - 1)) {
        if (hashes[slot * 2] === first && hashes[slot * 2 + 1] === second) return slots[slot]!;
      }
      if (size * 2 > slots.length) grow();
      put(size, first, second);
      return size++;
    },
  };
}
