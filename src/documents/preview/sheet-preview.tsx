import { useEffect, useState } from 'react'
import { useTranslate } from '@/core/i18n'
import { Tabs } from '@/ui/tabs'
import { PreviewNotice } from './preview-notice'
import { SheetGrid } from './sheet-grid'
import { isSheetEmpty, type SheetModel } from './sheet-model'
import type { SheetReader } from './sheet-reader'

/** Opens on the first sheet with content. */
export function SheetPreview({ reader }: { reader: SheetReader }) {
  const t = useTranslate()
  const [tab, setTab] = useState({ index: 0, skipsEmpty: true })
  const [answer, setAnswer] = useState<{ index: number; model?: SheetModel }>()
  const { index, skipsEmpty } = tab

  useEffect(() => {
    let isCurrent = true
    function show(model?: SheetModel) {
      if (!isCurrent) return
      const skips = skipsEmpty && model && isSheetEmpty(model) && index < reader.names.length - 1
      if (skips) setTab({ index: index + 1, skipsEmpty })
      else setAnswer({ index, model })
    }
    reader.sheet(index).then(show, () => show())
    return () => {
      isCurrent = false
    }
  }, [reader, index, skipsEmpty])

  const isAnswered = answer?.index === index
  const model = isAnswered ? answer.model : undefined
  return (
    <>
      {reader.names.length > 1 && (
        <Tabs
          tabs={reader.names.map((label, place) => ({ key: String(place), label }))}
          active={String(index)}
          onChange={(key) => setTab({ index: Number(key), skipsEmpty: false })}
        />
      )}
      {model?.rowCount ? (
        <SheetGrid key={index} model={model} label={reader.names[index]} />
      ) : (
        <PreviewNotice reason={model ? 'sheetEmpty' : isAnswered ? 'failed' : 'loading'} />
      )}
      {!!model?.hiddenRows && (
        <footer>
          {model.hiddenRows === 1
            ? t('fp.hiddenRowsOne')
            : t('fp.hiddenRows', { n: model.hiddenRows.toLocaleString() })}
        </footer>
      )}
      {model?.truncated && <footer>{t('fp.truncated')}</footer>}
    </>
  )
}
