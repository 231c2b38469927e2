/** A piece ends with a line where it can, else with a word. */
const PIECES = /.{1,1000}(?:\n|$)|.{1,1000}\s|.{1,1000}/gsu

/** Even plain text takes long to lay out. Of these pieces the browser lays out only those in sight. */
export const VerbatimText = ({ text }: { text: string }) => (
  <div className="kv-verbatim">
    {text.match(PIECES)?.map((piece, place) => (
      <p key={place}>{piece}</p>
    ))}
  </div>
)
