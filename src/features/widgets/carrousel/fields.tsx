/*
 * Form parts for the carousel's settings: a slider tied to one number, and a button that puts the
 * section back to its defaults. Both go through useSection with the same section name, so they
 * change the same settings.
 */
import type { CarrouselOverlay } from '#shared/settings/carrousel.ts';
import { DEFAULTS } from '#shared/settings/index.ts';
import { ResetDefaultsButton } from '../../../components/controls/index.ts';
import { Slider } from '../../../components/look/index.ts';
import { useSection } from '../page/useSection.ts';

/**
 * Settings of another type map to never, which drops out of the union, so naming a text or a list
 * here is a type error.
 */
type NumberOf = {
  [Key in keyof CarrouselOverlay]: CarrouselOverlay[Key] extends number ? Key : never;
}[keyof CarrouselOverlay];

interface NumberFieldProps {
  name: NumberOf;
  label: string;
  hint?: string;
  min: number;
  max: number;
  step?: number;
  suffix?: string;
}

/** One number of the carousel's look. */
export function NumberField({ name, ...rest }: NumberFieldProps) {
  const { section, change } = useSection('carrouselOverlay');
  return <Slider {...rest} value={section[name]} onChange={value => change({ [name]: value })} />;
}

/** Ends every tab of the carousel: puts all of it back, the tips included. */
export function ResetCarrousel() {
  const { change } = useSection('carrouselOverlay');
  return <ResetDefaultsButton onReset={() => change(DEFAULTS.settings.carrouselOverlay)} />;
}
