/** What the server tells users who can't sign in yet, in the language that their phone speaks. */
const messages = {
  en: {
    nameTaken: 'This username is already taken.',
    emailTaken: 'This email address is already in use.',
    gatewayTaken: 'This Gateway belongs to another account.',
    noAccount: 'No such account was found.',
    resetSent: 'We have emailed you how to set a new password.',
  },
  de: {
    nameTaken: 'Dieser Benutzername ist schon vergeben.',
    emailTaken: 'Diese E-Mail-Adresse wird schon verwendet.',
    gatewayTaken: 'Dieses Gateway gehört zu einem anderen Konto.',
    noAccount: 'Es wurde kein solches Konto gefunden.',
    resetSent: 'Wie Sie ein neues Passwort festlegen, steht in einer E-Mail an Sie.',
  },
  fr: {
    nameTaken: "Ce nom d'utilisateur est déjà pris.",
    emailTaken: 'Cette adresse e-mail est déjà utilisée.',
    gatewayTaken: 'Cette passerelle appartient à un autre compte.',
    noAccount: 'Aucun compte de ce genre trouvé.',
    resetSent: 'Un e-mail vous explique comment définir un nouveau mot de passe.',
  },
  es: {
    nameTaken: 'Este nombre de usuario ya está ocupado.',
    emailTaken: 'Este correo electrónico ya está en uso.',
    gatewayTaken: 'Este gateway pertenece a otra cuenta.',
    noAccount: 'No se ha encontrado esa cuenta.',
    resetSent: 'Le hemos enviado un correo para crear una contraseña nueva.',
  },
  it: {
    nameTaken: 'Questo nome utente è già in uso.',
    emailTaken: 'Questo indirizzo email è già in uso.',
    gatewayTaken: 'Questo gateway appartiene a un altro account.',
    noAccount: 'Nessun account corrispondente trovato.',
    resetSent: "Ti abbiamo inviato un'email per impostare una nuova password.",
  },
  ja: {
    nameTaken: 'このユーザー名は既に使われています。',
    emailTaken: 'このメールアドレスは既に使われています。',
    gatewayTaken: 'このゲートウェイは別のアカウントに登録されています。',
    noAccount: '該当するアカウントが見つかりません。',
    resetSent: '新しいパスワードの設定方法をメールでお送りしました。',
  },
  'zh-Hans': {
    nameTaken: '该用户名已被使用。',
    emailTaken: '该邮箱地址已被使用。',
    gatewayTaken: '该网关属于另一个账户。',
    noAccount: '未找到该账户。',
    resetSent: '设置新密码的方法已发送到您的邮箱。',
  },
};

export const messageIn = (language: string, name: keyof typeof messages.en): string =>
  (messages[language as keyof typeof messages] ?? messages.en)[name];
