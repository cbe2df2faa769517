import { useEffect, useRef } from 'react';

/** What was handed over with the newest drawing, for whatever runs between two drawings. */
export function useLatest<Value>(value: Value) {
  const latest = useRef(value);
  useEffect(() => {
    latest.current = value;
  });
  return latest;
}
