import { store } from '@/app/store/store';

/** A copy in the alphabet of the interface's language. Items with one text keep their order. */
export function sortedByText<Item>(items: readonly Item[], textOf: (item: Item) => string): Item[] {
  const { compare } = new Intl.Collator(store.state.locale);
  return items
    .map((item) => ({ item, text: textOf(item) }))
    .sort((a, b) => compare(a.text, b.text))
    .map(({ item }) => item);
}
