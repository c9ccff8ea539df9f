import { expect, test } from 'vitest';
import { playWindow } from '../../../../test/playWindow';
import { Signal } from '../../../shared/signal';
import { accessibilityFeature, screenReaderPrompt } from './feature';

test('a screen reader brings the settings up once, in the primary tab alone', async () => {
  const reader = new Signal<[boolean]>();
  const apps = [false, true].map(
    isPrimary =>
      playWindow([accessibilityFeature], { onScreenReaderChange: reader.on, isPrimaryTab: async () => isPrimary }).app,
  );
  async function offersAfter(isActive: boolean) {
    for (const app of apps) app.set(screenReaderPrompt, { open: false });
    reader.emit(isActive);
    await new Promise(resolve => setTimeout(resolve));
    return apps.map(app => app.get(screenReaderPrompt).open);
  }
  expect([await offersAfter(false), await offersAfter(true), await offersAfter(true)].map(String)).toEqual([
    'false,false',
    'false,true',
    'false,false',
  ]);
});
