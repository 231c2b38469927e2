/** Each ends with a line where it can, else with a word. */
const piecesOf = (text: string, longest: number) =>
  text.match(new RegExp(`.{1,${longest}}(?:\\n|$)|.{1,${longest}}\\s|.{1,${longest}}`, 'gsu')) ?? []

/** Letters beyond ASCII take longest to lay out, above all where the direction changes. */
const lengthFor = (text: string) => (/\P{ASCII}/u.test(text) ? 500 : 1000)

/**
 * Even plain text takes long to lay out. Of these pieces the browser lays out only those in sight. They lie in larger
 * ones, since each that it passes over has its price too.
 */
export const VerbatimText = ({ text }: { text: string }) => (
  <div className="kv-verbatim">
    {piecesOf(text, 4000).map((part, place) => (
      <div key={place}>
        {piecesOf(part, lengthFor(part)).map((piece, place) => (
          <p key={place}>{piece}</p>
        ))}
      </div>
    ))}
  </div>
)
