import { observer } from 'mobx-react-lite'
import { TvKeyboard } from '../../ui/keyboard/TvKeyboard'
import styles from './TvSearchKeyboard.module.css'
import type { TvSearchState } from './TvSearchState'
import { layoutPages, searchKey } from './tvSearchKeys'

const layoutNames = { abc: 'ABC', num: '123' }

/** The keyboard of the search screen, which covers its lower part. */
export const TvSearchKeyboard = observer(({ search }: { search: TvSearchState }) => {
  const { keyboard, layoutTab, zone } = search
  const isHere = zone === 'keyboard'
  return (
    <div className={styles.panel}>
      <div className={styles.layouts}>
        {layoutPages.map((page, index) => (
          <div
            key={page}
            className={styles.layout}
            data-focused={(isHere && layoutTab === index) || undefined}
            data-chosen={(layoutTab === undefined && keyboard.page === page) || undefined}
            onClick={() => search.selectLayout(index)}
          >
            {layoutNames[page]}
          </div>
        ))}
      </div>
      <TvKeyboard
        cursor={keyboard}
        focused={isHere && layoutTab === undefined}
        submitKey={searchKey}
        onSelect={search.tapKey}
        className={styles.keys!}
      />
    </div>
  )
})
