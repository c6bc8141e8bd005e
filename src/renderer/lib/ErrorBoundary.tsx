import { Component, type ReactNode } from 'react'

interface ErrorBoundaryProps {
  /** What the children show, such as a path. When it changes after an error, they are rendered again. */
  place?: string | undefined
  /** Returns what is shown instead of the children after one of them has thrown an error. */
  fallback: (retry: () => void) => ReactNode
  children: ReactNode
}

interface ErrorBoundaryState {
  place: string | undefined
  failed: boolean
}

/** Keeps an error while rendering from taking away more than the children. React logs the error to the console. */
export class ErrorBoundary extends Component<ErrorBoundaryProps, ErrorBoundaryState> {
  static getDerivedStateFromError = () => ({ failed: true })

  static getDerivedStateFromProps({ place }: ErrorBoundaryProps, state: ErrorBoundaryState) {
    return place === state.place ? null : { place, failed: false }
  }

  override state: ErrorBoundaryState = { place: this.props.place, failed: false }

  retry = () => this.setState({ failed: false })

  override render() {
    return this.state.failed ? this.props.fallback(this.retry) : this.props.children
  }
}
