import { Component, type ReactNode } from 'react'

interface ErrorBoundaryProps {
  /** When this changes after an error, the children are rendered again. It may be a path, for example. */
  resetKey?: string | undefined
  /** Returns what is shown instead of the children after one of them has thrown an error. */
  fallback: (retry: () => void) => ReactNode
  children: ReactNode
}

interface ErrorBoundaryState {
  resetKey: string | undefined
  failed: boolean
}

/** Keeps an error while rendering from taking away more than the children. React logs the error to the console. */
export class ErrorBoundary extends Component<ErrorBoundaryProps, ErrorBoundaryState> {
  static getDerivedStateFromError = () => ({ failed: true })

  static getDerivedStateFromProps({ resetKey }: ErrorBoundaryProps, state: ErrorBoundaryState) {
    return resetKey === state.resetKey ? null : { resetKey, failed: false }
  }

  override state: ErrorBoundaryState = { resetKey: this.props.resetKey, failed: false }

  retry = () => this.setState({ failed: false })

  override render() {
    return this.state.failed ? this.props.fallback(this.retry) : this.props.children
  }
}
