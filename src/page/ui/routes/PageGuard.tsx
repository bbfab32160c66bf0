import { Component, type ReactNode } from 'react'

interface Props {
  children: ReactNode
  /** What stands in for content that can't be drawn; `retry` draws the content anew. */
  fallback: (retry: () => void) => ReactNode
  onFailure?: () => void
}

/** Keeps a fault in one page from taking the whole window with it. */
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
