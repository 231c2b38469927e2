import { useState } from 'react'
import { useTranslate } from '@/core/i18n'
import { Button } from '@/ui/button'
import { SearchField } from '@/ui/forms/search-field'
import { submitting } from '@/ui/forms/submitting'

/** Searches when asked, not while one types: the server reads through every message for it. */
export function SearchForm({ label, onSearch }: { label: string; onSearch(query: string): void }) {
  const t = useTranslate()
  const [text, setText] = useState('')

  function change(next: string) {
    setText(next)
    if (!next) onSearch('')
  }

  return (
    <form className="kv-oversight-search" onSubmit={submitting(() => onSearch(text.trim()))}>
      <SearchField label={label} clearLabel={t('adm.chat.clear')} value={text} onValueChange={change} />
      <Button type="submit">{t('adm.chat.search')}</Button>
    </form>
  )
}
