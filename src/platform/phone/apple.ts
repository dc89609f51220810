import { SignInWithApple } from '@capacitor-community/apple-sign-in'
import { App } from '@capacitor/app'
import type { AppleSignInPlugin } from '../loginProviders'

export const apple: AppleSignInPlugin = {
  async authorize() {
    const { id } = await App.getInfo()
    // The plug-in's type requires `redirectURI`, but iOS needs none.
    const { response } = await SignInWithApple.authorize({ clientId: id, redirectURI: '', scopes: 'email name' })
    const { user, givenName, familyName, ...signedData } = response // the signed data proves the login to the server
    if (!user) throw new Error('Apple 登录失败，请重试')
    return {
      ...signedData,
      openId: user,
      fullName: { familyName: familyName ?? undefined, givenName: givenName ?? undefined },
    }
  },
}
