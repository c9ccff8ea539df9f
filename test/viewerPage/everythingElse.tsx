import { DEFAULT_TEXT_STYLE } from '../../src/core/textStyle/textStyle';
import { COMMAND_IDS } from '../../src/renderer/commands';
import { PanelTitle } from '../../src/renderer/components/kit/PanelTitle';
import { isRailTool, RAIL_ITEMS, type RailId } from '../../src/renderer/panels';
import type { BroughtInputs } from '../../src/renderer/state/frame/ribbonInputs';
import { FORMAT_TOOLS } from '../../src/renderer/state/tools';
import { type Feature, gatherFeatures } from '../../src/renderer/window/feature';
import { defineSlice } from '../../src/renderer/window/slices';

/** What the window has asked of the core and of the features that are only played, in order. */
export const asked: unknown[][] = [];

export const asking =
  (name: string) =>
  (...values: unknown[]) =>
    void asked.push([name, ...values]);

const ribbon = defineSlice<Partial<BroughtInputs>>({
  standardStamps: () => [
    { id: 'approuve', label: 'APPROUVÉ', color: [0.1, 0.5, 0.2] },
    { id: 'recu', label: 'REÇU', color: [0.1, 0.3, 0.7], dynamic: true },
  ],
  arrangeComments: asking('arrangeComments'),
  textStyle: DEFAULT_TEXT_STYLE,
  changeTextStyle: asking('changeTextStyle'),
  setHighlightKind: asking('setHighlightKind'),
  setFieldTabOrder: asking('setFieldTabOrder'),
  arrangeFields: asking('arrangeFields'),
  signatures: () => [],
  protectionPlans: async () => [{ id: 'a', name: 'Confidentialité' }],
  favorites: () => [
    { id: 'a', name: 'Favoris', items: [{ id: 'b', name: 'budget.pdf', path: '/budget.pdf', page: 3 }] },
  ],
  creationProfileId: 'a',
  creationProfiles: [{ id: 'a', name: 'Standard' }],
  setCreationProfileId: asking('setCreationProfileId'),
});

const panelOf = (id: RailId) => () => (
  <>
    <PanelTitle>{RAIL_ITEMS[id].label}</PanelTitle>
    <input />
  </>
);

/** Plays all that these features don't provide, so that every control of the frame can be pressed. */
export function everythingElse(features: readonly Feature[]): Feature {
  const { commands, panels } = gatherFeatures(features);
  const lacking = (Object.keys(RAIL_ITEMS) as RailId[]).filter(id => !isRailTool(id) && !panels[id]);
  return {
    commands: Object.fromEntries(COMMAND_IDS.filter(id => !commands[id]).map(id => [id, () => asked.push([id])])),
    panels: Object.fromEntries(lacking.map(id => [id, panelOf(id)])),
    // biome-ignore format: by their kind
    tools: [
      ...FORMAT_TOOLS, 'textAnnotation', 'stamp', 'vertexHammer', 'inkEraser',
      'addText', 'editText', 'editObject', 'link', 'redact', 'signature',
      'fieldEdit', 'fieldText', 'fieldCheckbox', 'fieldDropdown', 'fieldRadio', 'fieldListbox', 'fieldSignature', 'fieldButton',
    ],
    ribbon,
  };
}
