export {
  type AppLanguage,
  appLanguage,
  bilingual,
  deviceLocale,
  formatCount,
  LocaleController,
  resolveLanguage,
} from './LocaleController'
