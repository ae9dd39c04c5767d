/** A text with its "**bold**" phrases. */
export const Rich = ({ text }: { text: string }) =>
  text.split("**").map((piece, index) =>
    // biome-ignore lint/suspicious/noArrayIndexKey: the pieces of a text don't move
    index % 2 ? <strong key={index}>{piece}</strong> : piece,
  );
