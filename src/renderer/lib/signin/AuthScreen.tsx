import { useAuth } from '../auth'

export default function AuthScreen() {
  const { signIn } = useAuth()
  return <button onClick={() => void signIn()}>Sign in</button>
}
