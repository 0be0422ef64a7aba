/** Shown until the interface is there, which has better ways. */
export function showLoadingText(text: string): void {
  const line = document.getElementById('first_loading_text');
  if (line) line.textContent = text;
}
