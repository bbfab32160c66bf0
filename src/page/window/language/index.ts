export {
  type AppLanguage,
  appLanguage,
  bilingual,
  formatCount,
  LocaleController,
  resolveLanguage,
} from './LocaleController'
