import styles from './LoginScreen.module.css'

export const GoogleMark = () => <b className={styles.mark}>G</b>
