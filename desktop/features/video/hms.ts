const two = (part: number) => String(part).padStart(2, '0');

/** "1:02:05", or "2:05" below an hour. */
export function hms(length: number) {
  const seconds = Math.max(0, Math.round(length));
  const [hours, minutes] = [Math.floor(seconds / 3600), Math.floor(seconds / 60) % 60];
  const rest = two(seconds % 60);
  return hours > 0 ? `${hours}:${two(minutes)}:${rest}` : `${minutes}:${rest}`;
}
