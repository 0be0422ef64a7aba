// The chat's input is one editable element that holds pieces of text and, for mentions, chips.
import { getCumulativeZoom } from '@/app/components/tooltipPlacement';
import type { Mention } from './mentions';

/** The "@" and the letters after it that the player is typing. */
export interface MentionTrigger {
  range: Range;
  query: string;
}

const mentionIdOf = (node: Node) => (node instanceof HTMLElement ? node.dataset.mentionId : undefined);

/** The line as it is sent. A digit that is typed right after a chip must not become part of its id. */
export function serializeInput(input: HTMLElement): string {
  let line = '';
  let endsInChip = false;
  for (const node of input.childNodes) {
    const id = mentionIdOf(node);
    const text = id ? `@${id}` : (node.textContent ?? '');
    if (!text) continue;
    line += endsInChip && /^\d/.test(text) ? ` ${text}` : text;
    endsInChip = Boolean(id);
  }
  return line;
}

/** The selection, or else the end of the line. */
export function caretIn(input: HTMLElement): Range {
  const selection = getSelection();
  const selected = selection?.rangeCount ? selection.getRangeAt(0) : null;
  if (selected && input.contains(selected.commonAncestorContainer)) return selected;
  const end = document.createRange();
  end.selectNodeContents(input);
  end.collapse(false);
  return end;
}

export function checkForMentionTrigger(input: HTMLElement): MentionTrigger | null {
  const { startContainer: piece, startOffset: caret } = caretIn(input);
  const query = piece instanceof Text ? /(?:^| )@([^@ ]*)$/.exec(piece.data.slice(0, caret))?.[1] : undefined;
  if (query === undefined) return null;
  const range = document.createRange();
  range.setStart(piece, caret - query.length - 1);
  range.setEnd(piece, caret);
  return { range, query: query.toLowerCase() };
}

/** Puts the text in place of the range, and the caret after it. */
export function insertText(range: Range, text: string): Text {
  const piece = document.createTextNode(text);
  range.deleteContents();
  range.insertNode(piece);
  getSelection()?.collapse(piece, text.length);
  return piece;
}

/** As if by the keys: undo takes it back, which only the browser's own command allows, and the caret stays in view. */
export function typeInto(input: HTMLElement, text: string): void {
  document.execCommand('insertText', false, text);
  const { right, height } = input.getBoundingClientRect();
  const beyondPx = caretIn(input).getBoundingClientRect().right + height - right;
  if (beyondPx > 0) input.scrollLeft += beyondPx / getCumulativeZoom(input);
}

export function insertMention(range: Range, { id, name, color }: Mention): void {
  const chip = document.createElement('span');
  chip.className = 'mention-tag';
  chip.contentEditable = 'false';
  chip.dataset.mentionId = String(id);
  chip.style.backgroundColor = color;
  chip.textContent = `@${name}`;
  insertText(range, ' ').before(chip);
}
