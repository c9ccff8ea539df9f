import { setEntry, streamAt } from '../../pdf/objects';
import { textString } from '../../pdf/textString';
import { splitXdp } from './splitXdp';
import { withFormChanged, xmlOf } from './xfaFile';

const NO_DATA = { name: 'datasets', text: '<xfa:datasets xmlns:xfa="http://www.xfa.org/schema/xfa-data/1.0/"/>' };

/**
 * A PDF whose XFA form is one stream, with an array of its parts instead: the rendering engine writes answers into such a
 * form only. Any other file comes back as it is.
 */
export const splitXfaStream = (bytes: Uint8Array, password = '') =>
  withFormChanged(bytes, password, ({ form, add }) => {
    const xml = xmlOf(streamAt(form.dict, 'XFA'));
    const parts = xml && splitXdp(xml);
    if (!parts) return false;
    // Without a place for answers, the engine would fail once the form is filled in.
    if (!parts.some(({ name }) => name === NO_DATA.name)) parts.splice(-1, 0, NO_DATA);
    setEntry(
      form.dict,
      'XFA',
      parts.flatMap(({ name, text }) => [textString(name), add(text)]),
    );
    return true;
  });
