import { observer } from 'mobx-react-lite'
import { CrossFade } from '../ui/motion'
import { MissingPicture } from '../ui/posters/missing'
import { Poster } from '../ui/posters/Poster'
import type { RelatedTitle, RelatedTitles } from './RelatedTitles'
import styles from './RelatedTitlesSection.module.css'

/** A row of suggestions, each labelled with whether the user has it. Renders nothing if there are no suggestions. */
export const RelatedTitlesSection = observer(({ related }: { related: RelatedTitles }) => {
  const { titles, areOfGroup } = related
  if (!titles.length) return null
  return (
    <section>
      <CrossFade id={areOfGroup}>
        <h2 className={styles.heading}>{areOfGroup ? 'MÁS DE ESTA CATEGORÍA' : 'SUGERIDO PARA TI'}</h2>
        <p className={styles.about}>
          {areOfGroup
            ? 'Sugerido por tu proveedor en la misma categoría.'
            : 'Selección de tu asistente IA según tus gustos.'}
        </p>
        <div className={styles.row}>
          {titles.map(title => (
            <Card
              key={title.key}
              title={title}
              isOfGroup={areOfGroup}
              onSelect={() => void related.open(title)}
            />
          ))}
        </div>
      </CrossFade>
    </section>
  )
})

interface CardProps {
  title: RelatedTitle
  isOfGroup: boolean
  onSelect: () => void
}

const Card = ({ title: { title, picture, vote, item }, isOfGroup, onSelect }: CardProps) => (
  <Poster
    className={styles.card}
    picture={picture}
    missing={<MissingPicture icon="movie" size={28} />}
    topLeft={isOfGroup && <span className={styles.group}>CATEGORÍA</span>}
    topRight={vote && <span className={styles.vote}>★ {vote}</span>}
    caption={
      <>
        <span className={styles.catalog} data-owned={item ? true : undefined} data-known={item !== undefined}>
          {item ? 'VER EN CATÁLOGO' : 'NO EN CATÁLOGO'}
        </span>
        <div className={styles.title}>{title || 'Sin título'}</div>
      </>
    }
    target={{ label: title, onSelect }}
  />
)
