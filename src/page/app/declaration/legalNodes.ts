import { FocusNode } from '../../ui/focus'

export const newLegalNodes = () => ({
  scroll: new FocusNode('legal_scroll'),
  fullText: new FocusNode('legal_full_text'),
  checkbox: new FocusNode('legal_checkbox'),
  accept: new FocusNode('legal_accept'),
  en: new FocusNode('legal_lang_en'),
  es: new FocusNode('legal_lang_es'),
})

export type LegalNodes = ReturnType<typeof newLegalNodes>
