import { elementsIn, readXml, type XmlElement } from './editableXml';
import type { TypedKind } from './typedAnswer';

export type XfaTemplate = ReturnType<typeof readTemplate>;

/** What the rendering engine does not tell of a form: its fields by the names that lead to them. */
export function readTemplate(xml: string) {
  const root = readXml(xml);
  const known = new Map<XmlElement, ReadonlyMap<string, XmlElement>>();

  /** The nearest named elements below one. */
  function below(element: XmlElement): ReadonlyMap<string, XmlElement> {
    const named = known.get(element) ?? new Map(findNamed(element));
    known.set(element, named);
    return named;
  }
  const at = (path: readonly string[]) =>
    path.reduce<XmlElement | undefined>((element, name) => element && below(element).get(name), root);

  return {
    /** How a text is typed there. */
    kindAt(path: readonly string[]): TypedKind {
      const field = at(path);
      const ui = field && elementsIn(field, 'ui')[0];
      if (ui && elementsIn(ui, 'numericEdit').length) return 'number';
      if (!field || !ui || !elementsIn(ui, 'dateTimeEdit').length) return 'text';
      const value = elementsIn(field, 'value')[0];
      return value && !elementsIn(value, 'date').length ? 'text' : 'date';
    },
    /** Whether the data of its fields stand in an element of that name, and not beside those of its surroundings. */
    groupsData(path: readonly string[]) {
      const part = at(path);
      return (
        part?.name === 'subform' && !elementsIn(part, 'bind').some(bind => bind.attributes.get('match') === 'none')
      );
    },
  };
}

const NAMED = new Set(['subform', 'subformSet', 'area', 'exclGroup', 'field']);

/** The named parts of an element, backwards: of one name, the first counts. */
function findNamed(element: XmlElement): [string, XmlElement][] {
  const found = elementsIn(element).flatMap((child): [string, XmlElement][] => {
    const name = NAMED.has(child.name) && child.attributes.get('name');
    return name ? [[name, child]] : findNamed(child);
  });
  return found.reverse();
}
