// Name trees and number trees (ISO 32000-1, 7.9.6 and 7.9.7).
import { asBytes, asDict, asNumber, asText, dictsAt, itemsAt, plainString, setEntry } from './objects';
import type { PDFDict, PDFObject } from './pdflib';
import { atOnce, type Steps } from './steps';
import { byCodeUnits, latin1 } from './strings';
import { byteString, hexText, toPdfDocEncoding } from './textString';

const MAX_DEPTH = 32;

/** The key with its reference followed, the value as stored, and the place of the pair in its node, from 0. */
export type TreePair = [key: PDFObject | undefined, value: PDFObject, rank?: number];

/** Each node is read once: kids that lead back would double the work at every level. /Limits are not trusted. */
function* pairSteps(root: PDFDict | undefined, listKey: 'Names' | 'Nums'): Steps<TreePair[]> {
  const pairs: TreePair[] = [];
  const seen = new Set<PDFDict>();
  const waiting = root ? [{ node: root, depth: 0 }] : [];
  for (let next = waiting.pop(); next; next = waiting.pop()) {
    const { node, depth } = next;
    if (seen.has(node) || depth > MAX_DEPTH) continue;
    seen.add(node);
    const items = itemsAt(node, listKey);
    for (let at = 0; at + 1 < items.length; at += 2) {
      pairs.push([node.context.lookup(items[at]), items[at + 1] as PDFObject, at / 2]);
      yield;
    }
    for (const kid of dictsAt(node, 'Kids').reverse()) waiting.push({ node: kid, depth: depth + 1 });
  }
  return pairs;
}

export const namePairSteps = (root: PDFDict | undefined) => pairSteps(root, 'Names');
export const namePairs = (root: PDFDict | undefined) => atOnce(namePairSteps(root));

export const numberPairs = (root: PDFDict | undefined) => atOnce(pairSteps(root, 'Nums'));

/** The pairs of a number and a dictionary, in the order of the tree. */
export const numberTree = (root: PDFDict | undefined) =>
  numberPairs(root).flatMap(([key, value]): [number, PDFDict][] => {
    const [number, dict] = [asNumber(key), asDict(root?.context.lookup(value))];
    return number !== undefined && dict ? [[number, dict]] : [];
  });

/** A key as a text of its bytes: by these, keys are equal and in order. */
export const keyBytes = (key: PDFObject | undefined) => plainString(key) ?? latin1(asBytes(key) ?? new Uint8Array());

/**
 * A key spelt as the model is, in single bytes or else in UTF-16. Some readers search a tree by bytes and some by texts,
 * and among keys of both kinds the two orders differ.
 */
export function keyLike(model: PDFObject | undefined, text: string): PDFObject {
  if (model && asText(model) === text) return model;
  const bytes = /^(?!\xfe\xff)./s.test(keyBytes(model)) && toPdfDocEncoding(text);
  return bytes ? byteString(bytes) : hexText(text);
}

/** Writes a tree of one node under the key, or removes it when there are no pairs. */
export function writeNameTree(holder: PDFDict, key: string, pairs: readonly TreePair[]) {
  const Names = pairs
    .map(([key, value]) => ({ order: keyBytes(key), pair: [key, value] }))
    .sort((a, b) => byCodeUnits(a.order, b.order))
    .flatMap(({ pair }) => pair);
  setEntry(holder, key, Names.length ? holder.context.register(holder.context.obj({ Names })) : undefined);
}
