import UIKit
import UserNotifications
import WebKit
import Capacitor

class SceneDelegate: UIResponder, UIWindowSceneDelegate {
    var window: UIWindow?

    func scene(_ scene: UIScene, willConnectTo session: UISceneSession, options connectionOptions: UIScene.ConnectionOptions) {
        guard let windowScene = scene as? UIWindowScene else { return }

        let app = AppViewController()
        window = UIWindow(windowScene: windowScene)
        window?.rootViewController = app
        window?.makeKeyAndVisible()

        // A tapped notification that starts the app is told before Capacitor listens. Its plug-in keeps it until the page asks.
        if let response = connectionOptions.notificationResponse {
            app.loadViewIfNeeded()
            app.bridge?.notificationRouter.userNotificationCenter(.current(), didReceive: response, withCompletionHandler: {})
        }

        SceneDelegateProxy.shared.scene(scene, willConnectTo: session, options: connectionOptions)
    }

    func scene(_ scene: UIScene, openURLContexts URLContexts: Set<UIOpenURLContext>) {
        SceneDelegateProxy.shared.scene(scene, openURLContexts: URLContexts)
    }

    func scene(_ scene: UIScene, continue userActivity: NSUserActivity) {
        // WeChat's answers come this way, and its plug-in waits for this notification, which Capacitor doesn't send.
        NotificationCenter.default.post(name: Notification.Name("capacitorContinueUserActivity"), object: ["userActivity": userActivity])
        SceneDelegateProxy.shared.scene(scene, continue: userActivity)
    }
}

/// Websites are shown in frames of the app's own page, and Capacitor would carry out their calls, too.
class AppViewController: CAPBridgeViewController {
    override func capacitorDidLoad() {
        super.capacitorDidLoad()
        guard let webView = webView, let capacitor = webView.navigationDelegate as? WKScriptMessageHandler else { return }
        let calls = webView.configuration.userContentController
        calls.removeScriptMessageHandler(forName: "bridge")
        calls.add(OwnCalls(passedTo: capacitor), name: "bridge")
    }
}

/// Passes on what the app's own page asks for.
private class OwnCalls: NSObject, WKScriptMessageHandler {
    private weak var capacitor: WKScriptMessageHandler?

    init(passedTo capacitor: WKScriptMessageHandler) {
        self.capacitor = capacitor
    }

    func userContentController(_ calls: WKUserContentController, didReceive message: WKScriptMessage) {
        guard message.frameInfo.isMainFrame else { return }
        capacitor?.userContentController(calls, didReceive: message)
    }
}
