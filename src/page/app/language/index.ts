export {
  type AppLanguage,
  appLanguage,
  bilingual,
  LocaleController,
  resolveLanguage,
} from './LocaleController'
