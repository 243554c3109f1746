interface Sealed {
  key: CryptoKey;
  iv: Uint8Array<ArrayBuffer>;
  data: ArrayBuffer;
}

/** Texts in a browser's database, each sealed with a key of its own that no script can read out. */
export const SecureStorage = {
  async getItem(name: string): Promise<string | null> {
    const sealed = await inStore('readonly', (store) => store.get(name) as IDBRequest<Sealed | undefined>);
    if (!sealed) return null;
    const { key, iv, data } = sealed;
    return new TextDecoder().decode(await crypto.subtle.decrypt({ name: 'AES-GCM', iv }, key, data));
  },

  /** Fails on a page without HTTPS: browsers encrypt nothing there. */
  async setItem(name: string, text: string): Promise<void> {
    const key = await crypto.subtle.generateKey({ name: 'AES-GCM', length: 256 }, false, ['encrypt', 'decrypt']);
    const iv = crypto.getRandomValues(new Uint8Array(12));
    const data = await crypto.subtle.encrypt({ name: 'AES-GCM', iv }, key, new TextEncoder().encode(text));
    await inStore('readwrite', (store) => store.put({ key, iv, data } satisfies Sealed, name));
  },

  async removeItem(name: string): Promise<void> {
    await inStore('readwrite', (store) => store.delete(name));
  },
};

async function inStore<T>(mode: IDBTransactionMode, use: (store: IDBObjectStore) => IDBRequest<T>): Promise<T> {
  const database = await open();
  return new Promise((resolve, reject) => {
    const transaction = database.transaction('texts', mode);
    const request = use(transaction.objectStore('texts'));
    transaction.oncomplete = () => resolve(request.result);
    transaction.onabort = () => reject(transaction.error ?? new Error('The database gave up'));
    database.close();
  });
}

function open(): Promise<IDBDatabase> {
  return new Promise((resolve, reject) => {
    const request = indexedDB.open('brimvelVault');
    request.onupgradeneeded = () => request.result.createObjectStore('texts');
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error ?? new Error('No database'));
  });
}
