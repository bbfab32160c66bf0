import { Component, type ReactNode } from 'react'

interface Props {
  children: ReactNode
  /** Replaces content that can't be drawn; `retry` draws the content again. */
  fallback: (retry: () => void) => ReactNode
  onFailure?: () => void
}

/** Keeps a fault in one page from breaking the whole window. */
export class PageGuard extends Component<Props, { failed: boolean }> {
  override state = { failed: false }

  static getDerivedStateFromError() {
    return { failed: true }
  }

  override componentDidCatch() {
    this.props.onFailure?.()
  }

  override render() {
    if (!this.state.failed) return this.props.children
    return this.props.fallback(() => this.setState({ failed: false }))
  }
}
