import { Icon } from '../ui/icons/Icon'
import { bilingual, type LocaleController } from '../window/language'
import { openChoiceSheet } from './openChoiceSheet'

export const automaticLanguage = () =>
  bilingual('Automático (idioma del dispositivo)', 'Automatic (device language)')

export async function openLanguageSheet(controller: LocaleController) {
  const { locale } = controller
  const choice = await openChoiceSheet(bilingual('Idioma', 'Language'), [
    {
      value: 'auto',
      name: automaticLanguage(),
      sign: <Icon name="language" size={22} />,
      isCurrent: locale === undefined,
    },
    { value: 'es', name: 'Español', sign: '🇪🇸', isCurrent: locale === 'es' },
    { value: 'en', name: 'English', sign: '🇬🇧', isCurrent: locale === 'en' },
  ])
  if (choice === 'auto') await controller.clearAppLocale()
  else if (choice) await controller.setAppLocale(choice)
}
